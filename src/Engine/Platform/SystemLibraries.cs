using System.Runtime.InteropServices;
using System.Text.RegularExpressions;

namespace Emberwatch.Engine;

/// <summary>Detects missing system libraries on Linux and tells the player how to install them.</summary>
public static partial class SystemLibraries
{
    /// <summary>Throws if OpenSSL is missing. Otherwise .NET would abort the process at the first TLS connection.</summary>
    public static void RequireOpenSsl()
    {
        if (OperatingSystem.IsLinux() && !NativeLibrary.TryLoad("libssl.so.3", out _) && !NativeLibrary.TryLoad("libssl.so.1.1", out _))
            throw new DllNotFoundException("libssl.so.3: cannot open shared object file");
    }

    /// <summary>Throws if Fontconfig is missing. Otherwise the game would run, but without any text.</summary>
    public static void RequireFontconfig()
    {
        if (OperatingSystem.IsLinux() && !NativeLibrary.TryLoad("libfontconfig.so.1", out _))
            throw new DllNotFoundException("libfontconfig.so.1: cannot open shared object file");
    }

    /// <summary>
    /// Returns a message that names the missing library. The exception's own message can start with other libraries, which are
    /// installed but depend on the missing one.
    /// </summary>
    public static string GetMissingLibraryMessage(DllNotFoundException error) => LibraryNamePattern().Match(error.Message) is { Success: true } name
        ? $"{name.Value} is missing on this machine. On Debian and Ubuntu, install all libraries that the game needs with: sudo apt install libgl1 libfontconfig1 libssl3"
        : error.Message.Split('\n')[0];

    [GeneratedRegex(@"\S+(?=: cannot open shared object file)")]
    private static partial Regex LibraryNamePattern();
}
