using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>Features of the device and its operating system.</summary>
public static class Device
{
    private static string s_clipboard = "";

    /// <summary>Opens a web, mail or app store link in the default program. Rejects all other schemes, such as files.</summary>
    public static bool OpenLink(string url)
    {
        if (!Uri.TryCreate(url, UriKind.Absolute, out var uri) || uri.Scheme is not ("https" or "http" or "mailto" or "market" or "itms-apps"))
        {
            Log.Warning("Device", $"Can't open \"{url}\": only web, mail and app store links are allowed.");
            return false;
        }
        try
        {
            // The URL is passed as a single argument, not as a command line, so it can't inject commands. Despite its name,
            // UseShellExecute runs no command shell: Windows opens the URL in the default program.
            using var browser = RuntimeInformation.IsOSPlatform(OSPlatform.Windows) ? Process.Start(new ProcessStartInfo(uri.AbsoluteUri) { UseShellExecute = true })
                : Process.Start(RuntimeInformation.IsOSPlatform(OSPlatform.OSX) ? "open" : "xdg-open", [uri.AbsoluteUri]);
            return true;
        }
        catch (Exception error) when (error is System.ComponentModel.Win32Exception or InvalidOperationException)
        {
            Log.Warning("Device", $"Can't start a program to open the link: {error.Message}");
            return false;
        }
    }

    /// <summary>Shows a desktop notification (Linux and macOS). Texts are passed as arguments to prevent code injection.</summary>
    public static void ShowNotification(string title, string text)
    {
        try
        {
            using var process = RuntimeInformation.IsOSPlatform(OSPlatform.OSX)
                ? Process.Start("osascript", ["-e", "on run argv", "-e", "display notification (item 2 of argv) with title (item 1 of argv)", "-e", "end run", title, text])
                : RuntimeInformation.IsOSPlatform(OSPlatform.Linux) ? Process.Start("notify-send", ["--", title, text]) : null;
        }
        catch (Exception error) when (error is System.ComponentModel.Win32Exception or InvalidOperationException)
        {
            Log.Info("Device", $"Can't show desktop notifications: {error.Message}");
        }
    }

    /// <summary>Requests a vibration. Desktop computers ignore it.</summary>
    public static void Vibrate(int milliseconds) => VibrationRequested?.Invoke(milliseconds);

    /// <summary>Raised for each requested vibration, in milliseconds, for devices that support it, such as gamepads.</summary>
    public static event Action<int>? VibrationRequested;

    public static string Clipboard
    {
        get => ReadClipboard?.Invoke() ?? s_clipboard;
        set
        {
            s_clipboard = value;
            WriteClipboard?.Invoke(value);
        }
    }

    internal static Func<string>? ReadClipboard { get; set; }

    internal static Action<string>? WriteClipboard { get; set; }

    internal static Action? BringWindowToFront { get; set; }

    /// <summary>For example "Ubuntu 24.04.1 LTS" or "Microsoft Windows 10.0.26100".</summary>
    public static string OperatingSystemName => RuntimeInformation.OSDescription;

    /// <summary>For example "x64" or "arm64".</summary>
    public static string ProcessorArchitecture => RuntimeInformation.ProcessArchitecture.ToString().ToLowerInvariant();
}
