using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>Tells the player why the game can't start.</summary>
public static partial class StartFailure
{
    private const uint ErrorIcon = 0x10;

    /// <summary>Logs the reason. On Windows without a console, also shows a message box and waits until it is closed.</summary>
    public static void Report(string reason)
    {
        Log.Error("Emberwatch", reason);
        if (OperatingSystem.IsWindows() && Console.OpenStandardError() == Stream.Null)
            _ = MessageBoxW(0, reason, "Emberwatch", ErrorIcon);
    }

    [LibraryImport("user32.dll", StringMarshalling = StringMarshalling.Utf16)]
    private static partial int MessageBoxW(nint owner, string text, string title, uint flags);
}
