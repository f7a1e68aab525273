namespace Qel.Master.IO;

/// <summary>File work that reports its failures in the log and by its answer instead of throwing.</summary>
public static class FileUtils
{
    /// <summary>True also when there was no such file.</summary>
    public static bool FileDelete(string filePath) => Try("FileDelete", false, () =>
    {
        if (File.Exists(filePath))
            File.Delete(filePath);
        return true;
    });

    /// <summary>-1 when there is no such file.</summary>
    public static long GetFileSize(string filePath) => Try("GetFileSize", -1, () => new FileInfo(filePath).Length);

    /// <summary>Replaces a file that is there.</summary>
    public static bool FileMove(string srcPath, string dstPath) => Try("FileMove", false, () =>
    {
        File.Move(srcPath, dstPath, overwrite: true);
        return true;
    });

    /// <summary>True when the folder was there already.</summary>
    public static bool CreateDirectory(string dirPath) => Try("CreateDirectory", false, () =>
    {
        if (Directory.Exists(dirPath))
            return true;
        Directory.CreateDirectory(dirPath);
        return false;
    });

    public static IEnumerable<string> DirectoryEnumerateFiles(string dir, string searchPattern, SearchOption searchOption) =>
        Try<IEnumerable<string>>("DirectoryEnumerateFiles", [], () => Directory.Exists(dir) ? Directory.EnumerateFiles(dir, searchPattern, searchOption) : []);

    private static T Try<T>(string name, T failed, Func<T> work)
    {
        try
        {
            return work();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Logger.LogError("FileUtils", $"Fail {name}. error:[ {error.Message} ]");
            return failed;
        }
    }
}
