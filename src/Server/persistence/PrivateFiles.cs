using System.Text;

namespace Emberwatch.Server.Persistence;

/// <summary>Files and folders that only the current user can access.</summary>
internal static class PrivateFiles
{
    private const string Unfinished = ".new";
    private const UnixFileMode OfFile = UnixFileMode.UserRead | UnixFileMode.UserWrite;
    private const UnixFileMode OfFolder = OfFile | UnixFileMode.UserExecute;

    public static void MakeFolder(string path)
    {
        if (OperatingSystem.IsWindows())
            Directory.CreateDirectory(path); // private by default, like everything in the user's folder
        else
            Directory.CreateDirectory(path, OfFolder);
    }

    /// <summary>Creates the folder, restricts access to it and deletes unfinished files. Call this first.</summary>
    public static void Prepare(string folder)
    {
        MakeFolder(folder);
        try
        {
            if (!OperatingSystem.IsWindows())
                File.SetUnixFileMode(folder, OfFolder); // a folder copied from another disk may be accessible to everyone
            // Unfinished files may take up the last free space on the disk.
            foreach (var file in Directory.GetFiles(folder))
                if (Path.GetExtension(file) is Unfinished or ".fresh")
                    File.Delete(file);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // The file system doesn't support permissions, or the folder belongs to another user: continue anyway.
        }
    }

    /// <summary>Replaces the file atomically. Other users can't access it at any time.</summary>
    public static void Write(string path, string text) => Write(path, Encoding.UTF8.GetBytes(text));

    public static void Write(string path, byte[] bytes)
    {
        var fresh = path + Unfinished;
        MakeFolder(Path.GetDirectoryName(path)!); // the folder may have been deleted while the game runs
        File.Delete(fresh);
        var how = new FileStreamOptions { Mode = FileMode.CreateNew, Access = FileAccess.Write };
        if (!OperatingSystem.IsWindows())
            how.UnixCreateMode = OfFile;
        try
        {
            using (var file = new FileStream(fresh, how))
            {
                file.Write(bytes);
                file.Flush(flushToDisk: true);
            }
            File.Move(fresh, path, overwrite: true);
        }
        catch
        {
            File.Delete(fresh); // the unfinished file may take up the last free space on the disk
            throw;
        }
    }
}
