using System.Diagnostics;
using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>The machine and what it offers outside of the window.</summary>
public static class Device
{
    private static string s_clipboard = "";

    /// <summary>Opens a web, mail or store address in the system's program for it. Others, such as files, are refused.</summary>
    public static bool OpenLink(string address)
    {
        if (!Uri.TryCreate(address, UriKind.Absolute, out var uri) || uri.Scheme is not ("https" or "http" or "mailto" or "market" or "itms-apps"))
        {
            Log.Warning("Device", $"\"{address}\" is no address that may be opened.");
            return false;
        }
        try
        {
            // The address is one argument of one program, never part of a command line.
            using var browser = RuntimeInformation.IsOSPlatform(OSPlatform.Windows) ? Process.Start(new ProcessStartInfo(uri.AbsoluteUri) { UseShellExecute = true })
                : Process.Start(RuntimeInformation.IsOSPlatform(OSPlatform.OSX) ? "open" : "xdg-open", [uri.AbsoluteUri]);
            return true;
        }
        catch (Exception error) when (error is System.ComponentModel.Win32Exception or InvalidOperationException)
        {
            Log.Warning("Device", $"No program opens web addresses: {error.Message}");
            return false;
        }
    }

    /// <summary>Shows a notice of the desktop, where it has them. Texts are arguments of a program, never part of a command.</summary>
    public static void Notify(string title, string text)
    {
        try
        {
            using var notice = RuntimeInformation.IsOSPlatform(OSPlatform.OSX)
                ? Process.Start("osascript", ["-e", "on run argv", "-e", "display notification (item 2 of argv) with title (item 1 of argv)", "-e", "end run", title, text])
                : RuntimeInformation.IsOSPlatform(OSPlatform.Linux) ? Process.Start("notify-send", ["--", title, text]) : null;
        }
        catch (Exception error) when (error is System.ComponentModel.Win32Exception or InvalidOperationException)
        {
            Log.Info("Device", $"This desktop shows no notices: {error.Message}");
        }
    }

    /// <summary>Desktops don't shake; games ask all the same.</summary>
    public static void Vibrate(int milliseconds) => Vibrated?.Invoke(milliseconds);

    /// <summary>For whoever has something that shakes, such as a gamepad.</summary>
    public static event Action<int>? Vibrated;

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

    /// <summary>Brings the game's window before all others.</summary>
    internal static Action? ShowWindow { get; set; }

    /// <summary>"Ubuntu 24.04.1 LTS", "Microsoft Windows 10.0.26100".</summary>
    public static string SystemName => RuntimeInformation.OSDescription;

    /// <summary>"x64", "arm64".</summary>
    public static string Processor => RuntimeInformation.ProcessArchitecture.ToString().ToLowerInvariant();
}
