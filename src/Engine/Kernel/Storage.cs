namespace Emberwatch.Engine;

/// <summary>The folder for the player's data, and atomic file writes.</summary>
public static class Storage
{
    private static string? s_folder;

    /// <summary>Name of the game's folder inside the system's application data folder.</summary>
    public static string AppName { get; set; } = "Emberwatch";

    /// <summary>
    /// The player's data folder: the path in the environment variable EMBERWATCH_DATA, or a folder in the system's application
    /// data. Created at first use.
    /// </summary>
    public static string Folder
    {
        get => s_folder ??= FindFolder();
        set => s_folder = CreateFolder(value);
    }

    public static string GetPath(string name) => Path.Combine(Folder, name);

    /// <summary>Writes a temporary file and renames it. After a crash, the target has either its old or its new content.</summary>
    /// <param name="ownerOnly">Denies other users of this machine access to the file.</param>
    /// <param name="flushToDisk">Flushes to the physical disk, to survive a power failure too. Can take longer than a frame.</param>
    public static void WriteAtomic(string path, ReadOnlySpan<byte> bytes, bool ownerOnly = false, bool flushToDisk = true)
    {
        var temporaryPath = path + ".new";
        var options = new FileStreamOptions { Mode = FileMode.Create, Access = FileAccess.Write, Share = FileShare.None };
        if (ownerOnly && !OperatingSystem.IsWindows()) // on Windows, other users have no access to the folder anyway
        {
            File.Delete(temporaryPath);
            options.UnixCreateMode = UnixFileMode.UserRead | UnixFileMode.UserWrite;
        }
        using (var stream = new FileStream(temporaryPath, options))
        {
            stream.Write(bytes);
            stream.Flush(flushToDisk);
        }
        ReplaceFile(temporaryPath, path);
    }

    /// <summary>
    /// Replaces the old file. On Windows, this fails while another program is reading it, usually a virus scanner. Retries for
    /// up to 0.2 seconds on the main thread and 2 seconds on others.
    /// </summary>
    private static void ReplaceFile(string temporaryPath, string path)
    {
        for (var triesLeft = !OperatingSystem.IsWindows() ? 0 : MainThread.IsCurrent ? 10 : 100; ; triesLeft--)
            try
            {
                File.Move(temporaryPath, path, overwrite: true);
                return;
            }
            catch (Exception error) when (triesLeft > 0 && error is IOException or UnauthorizedAccessException)
            {
                Thread.Sleep(20);
            }
    }

    /// <summary>Renames a damaged file instead of deleting it, so that its content can be recovered. Returns the new path.</summary>
    public static string RenameDamagedFile(string path)
    {
        var newPath = $"{path}.damaged-{DateTime.UtcNow:yyyyMMdd-HHmmss-fff}";
        File.Move(path, newPath, overwrite: true);
        return newPath;
    }

    internal static string FindFolder()
    {
        if (Environment.GetEnvironmentVariable("EMBERWATCH_DATA") is { Length: > 0 } customFolder)
            return CreateFolder(customFolder);
        var folder = CreateFolder(Path.Combine(Environment.GetFolderPath(Environment.SpecialFolder.LocalApplicationData, Environment.SpecialFolderOption.DoNotVerify), AppName));
        try
        {
            // Deny other users access to the folder. Otherwise they could lock the file game.lock, and the game wouldn't start.
            if (!OperatingSystem.IsWindows())
                File.SetUnixFileMode(folder, UnixFileMode.UserRead | UnixFileMode.UserWrite | UnixFileMode.UserExecute);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            // Continue without restricting access: the file system doesn't support it, or the folder belongs to another user.
        }
        return folder;
    }

    private static string CreateFolder(string folder)
    {
        try
        {
            return Directory.CreateDirectory(folder).FullName;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            throw new PlatformNotSupportedException($"Can't create the folder {folder} for the player's data. Set EMBERWATCH_DATA to use another one.");
        }
    }
}
