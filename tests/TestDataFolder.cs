using System.Runtime.CompilerServices;

namespace Emberwatch.Tests;

/// <summary>Gives the tests an empty data folder, so that they never change the developer's own settings and saves.</summary>
internal static class TestDataFolder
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
