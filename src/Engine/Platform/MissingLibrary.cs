using System.Runtime.InteropServices;
using System.Text.RegularExpressions;

namespace Emberwatch.Engine;

/// <summary>Says in one line which of the system's own libraries isn't there.</summary>
public static partial class MissingLibrary
{
    /// <summary>Without OpenSSL .NET ends the process at the first secure connection, and names no cure.</summary>
    public static void AskForOpenSsl()
    {
        if (OperatingSystem.IsLinux() && !NativeLibrary.TryLoad("libssl.so.3", out _) && !NativeLibrary.TryLoad("libssl.so.1.1", out _))
            throw new DllNotFoundException("libssl.so.3: cannot open shared object file");
    }

    /// <summary>Without this one nothing is drawn, text above all. A screen without its texts would go on, and complain about each.</summary>
    public static void AskForFontconfig()
    {
        if (OperatingSystem.IsLinux() && !NativeLibrary.TryLoad("libfontconfig.so.1", out _))
            throw new DllNotFoundException("libfontconfig.so.1: cannot open shared object file");
    }

    /// <summary>The error begins with the library that was asked for; what that one leans on is what is missing.</summary>
    public static string Tell(DllNotFoundException error) => Name().Match(error.Message) is { Success: true } name
        ? $"{name.Value} is missing on this machine. On Debian and Ubuntu this brings all that the game needs: sudo apt install libgl1 libfontconfig1 libssl3"
        : error.Message.Split('\n')[0];

    [GeneratedRegex(@"\S+(?=: cannot open shared object file)")]
    private static partial Regex Name();
}
