using System.Text;

namespace Emberwatch.Server.Persistence;

/// <summary>Files that only the player's own account may read.</summary>
internal static class PrivateFiles
{
    private const string Unfinished = ".new";
    private const UnixFileMode OfFile = UnixFileMode.UserRead | UnixFileMode.UserWrite;
    private const UnixFileMode OfFolder = OfFile | UnixFileMode.UserExecute;

    public static void MakeFolder(string path)
    {
        if (OperatingSystem.IsWindows())
            Directory.CreateDirectory(path); // the player's folder is theirs alone already
        else
            Directory.CreateDirectory(path, OfFolder);
    }

    /// <summary>At each start, before anything in the folder is used.</summary>
    public static void Prepare(string folder)
    {
        MakeFolder(folder);
        try
        {
            if (!OperatingSystem.IsWindows())
                File.SetUnixFileMode(folder, OfFolder); // one that came here from another disk may be open to all
            // What was left half written may hold the last room on the disk.
            foreach (var file in Directory.GetFiles(folder))
                if (Path.GetExtension(file) is Unfinished or ".fresh")
                    File.Delete(file);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            // A disk that knows no rights, or a folder lent by somebody else: the game runs all the same.
        }
    }

    /// <summary>Writes beside the file and puts it in place whole, closed to others from its first byte on.</summary>
    public static void Write(string path, string text) => Write(path, Encoding.UTF8.GetBytes(text));

    public static void Write(string path, byte[] bytes)
    {
        var fresh = path + Unfinished;
        MakeFolder(Path.GetDirectoryName(path)!); // a cleaner may have taken it while the game runs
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
            File.Delete(fresh); // half a file may hold the last room on the disk
            throw;
        }
    }
}
