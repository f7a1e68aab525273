namespace Emberwatch.Engine;

/// <summary>The player's folder on this machine, and files that are never half written.</summary>
public static class Storage
{
    private static string? s_folder;

    /// <summary>Name of the folder below the system's place for application data.</summary>
    public static string AppName { get; set; } = "Emberwatch";

    /// <summary>EMBERWATCH_DATA, or the system's folder for user data. Made when first asked for.</summary>
    public static string Folder
    {
        get => s_folder ??= Find();
        set => s_folder = Make(value);
    }

    public static string PathOf(string name) => Path.Combine(Folder, name);

    /// <summary>Writes beside the file, then puts the new one in its place: a crash leaves the old or the new.</summary>
    /// <param name="secret">Closed to other users of this machine from its first byte on.</param>
    /// <param name="toDisk">Waits for the disk, so that a power cut leaves one of them too. That may take longer than a frame.</param>
    public static void WriteAtomic(string path, ReadOnlySpan<byte> bytes, bool secret = false, bool toDisk = true)
    {
        var fresh = path + ".new";
        var how = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write, Share = FileShare.None };
        if (secret && !OperatingSystem.IsWindows()) // there the player's folder is theirs alone already
        {
            File.Delete(fresh);
            how.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        }
        using (var stream = new FileStream(fresh, how))
        {
            stream.Write(bytes);
            stream.Flush(toDisk);
        }
        PutInPlace(fresh, path);
    }

    /// <summary>
    /// Windows replaces no file that another program is reading, such as a virus scanner. That one is done in moments: a frame
    /// waits for a fifth of a second at most, others for two seconds.
    /// </summary>
    private static void PutInPlace(string fresh, string path)
    {
        for (var triesLeft = !OperatingSystem.IsWindows() ? 0 : MainThread.IsCurrent ? 10 : 100; ; triesLeft--)
            try
            {
                File.Move(fresh, path, overwrite: true);
                return;
            }
            catch (Exception error) when (triesLeft > 0 && error is IOException or UnauthorizedAccessException)
            {
                Thread.Sleep(20);
            }
    }

    /// <summary>Puts a file that can't be read out of the way, for whoever wants to rescue it.</summary>
    public static string SetAside(string path)
    {
        var aside = $"{path}.damaged-{DateTime.UtcNow:yyyyMMdd-HHmmss-fff}";
        File.Move(path, aside, overwrite: true);
        return aside;
    }

    internal static string Find()
    {
        if (Environment.GetEnvironmentVariable("EMBERWATCH_DATA") is { Length: > 0 } chosen)
            return Make(chosen);
        var folder = Make(Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify), AppName));
        try
        {
            // Whoever can read a file can also lock it, and a locked one keeps the game from starting.
            if (!OperatingSystem.IsWindows())
                File.SetUnixFileMode(folder, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // A disk that knows no rights, or a folder lent by somebody else: the game runs all the same.
        }
        return folder;
    }

    private static string Make(string folder)
    {
        try
        {
            return Directory.CreateDirectory(folder).FullName;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            throw new PlatformNotSupportedException($"The folder {folder} for what the player saves can't be made; EMBERWATCH_DATA may name another one.");
        }
    }
}
