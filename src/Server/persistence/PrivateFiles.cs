using System.Text;

namespace Emberwatch.Server.Persistence;

/// <summary>Files and folders that only the current user can access.</summary>
internal static class PrivateFiles
{
    /// <summary>Extension of unfinished files. They are deleted at the next start.</summary>
    public const string TempExtension = ".new";

    private const UnixFileMode FilePermissions = UnixFileMode.UserRead | UnixFileMode.UserWrite;
    private const UnixFileMode FolderPermissions = FilePermissions | UnixFileMode.UserExecute;

    public static void CreateFolder(string path)
    {
        if (OperatingSystem.IsWindows())
            Directory.CreateDirectory(path); // on Windows, folders in the user's profile are private by default
        else
            Directory.CreateDirectory(path, FolderPermissions);
    }

    /// <summary>Creates the folder, restricts access to it and deletes unfinished files. Call this at startup.</summary>
    public static void PrepareFolder(string folder)
    {
        CreateFolder(folder);
        try
        {
            if (!OperatingSystem.IsWindows())
                File.SetUnixFileMode(folder, FolderPermissions); // a folder copied from another disk may be accessible to everyone
            // Delete temporary files of interrupted writes: they may take up the last free disk space.
            foreach (var file in Directory.GetFiles(folder))
                if (Path.GetExtension(file) == TempExtension)
                    File.Delete(file);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // The file system doesn't support permissions, or the folder belongs to another user: continue anyway.
        }
    }

    /// <summary>Replaces the file atomically. Other users never have access, not even while the file is being written.</summary>
    public static void Write(string path, string text) => Write(path, Encoding.UTF8.GetBytes(text));

    public static void Write(string path, byte[] bytes)
    {
        var tempPath = path + TempExtension;
        CreateFolder(Path.GetDirectoryName(path)!); // the folder may have been deleted while the game runs
        File.Delete(tempPath);
        var options = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows())
            options.UnixCreateMode = FilePermissions;
        try
        {
            using (var file = new FileStream(tempPath, options))
            {
                file.Write(bytes);
                file.Flush(flushToDisk: true);
            }
            File.Move(tempPath, path, overwrite: true);
        }
        catch
        {
            File.Delete(tempPath); // delete the unfinished file, which may take up the last free disk space
            throw;
        }
    }
}
