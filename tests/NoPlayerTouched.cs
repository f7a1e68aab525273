using System.Runtime.CompilerServices;

namespace Emberwatch.Tests;

/// <summary>Whatever a test saves, the settings and saves of whoever runs it stay as they are.</summary>
internal static class NoPlayerTouched
{
    [ModuleInitializer]
    internal static void UseEmptyFolder()
    {
        var folder = Directory.CreateTempSubdirectory("emberwatch-tests").FullName;
        Environment.SetEnvironmentVariable("EMBERWATCH_DATA", folder);
        AppDomain.CurrentDomain.ProcessExit += (_, _) => Directory.Delete(folder, recursive: true);
    }
}
