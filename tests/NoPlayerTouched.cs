using System.Runtime.CompilerServices;

namespace Emberwatch.Tests;

/// <summary>Whatever a test saves, the settings and saves of whoever runs it stay as they are.</summary>
internal static class NoPlayerTouched
{
    [ModuleInitializer]
    internal static void UseEmptyFolder()
    {
        var folder = Path.Combine(AppContext.BaseDirectory, "player");
        if (Directory.Exists(folder))
            Directory.Delete(folder, recursive: true);
        Environment.SetEnvironmentVariable("EMBERWATCH_DATA", folder);
    }
}
