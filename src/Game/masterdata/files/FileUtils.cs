namespace Qel.Master.IO;

/// <summary>File operations that log errors and return a result instead of throwing.</summary>
public static class FileUtils
{
    /// <summary>Returns true even if the file didn't exist.</summary>
    public static bool FileDelete(string filePath) => RunOrLogError("FileDelete", false, () =>
    {
        if (File.Exists(filePath))
            File.Delete(filePath);
        return true;
    });

    /// <summary>Returns -1 if the file doesn't exist.</summary>
    public static long GetFileSize(string filePath) => RunOrLogError("GetFileSize", -1, () => new FileInfo(filePath).Length);

    /// <summary>Overwrites an existing file.</summary>
    public static bool FileMove(string srcPath, string dstPath) => RunOrLogError("FileMove", false, () =>
    {
        File.Move(srcPath, dstPath, overwrite: true);
        return true;
    });

    /// <summary>Creates the folder if it is missing. Returns whether the folder already existed.</summary>
    public static bool CreateDirectory(string dirPath) => RunOrLogError("CreateDirectory", false, () =>
    {
        if (Directory.Exists(dirPath))
            return true;
        Directory.CreateDirectory(dirPath);
        return false;
    });

    public static IEnumerable<string> DirectoryEnumerateFiles(string dir, string searchPattern, SearchOption searchOption) =>
        RunOrLogError<IEnumerable<string>>("DirectoryEnumerateFiles", [], () => Directory.Exists(dir) ? Directory.EnumerateFiles(dir, searchPattern, searchOption) : []);

    private static T RunOrLogError<T>(string name, T errorResult, Func<T> operation)
    {
        try
        {
            return operation();
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Logger.LogError("FileUtils", $"Fail {name}. error:[ {error.Message} ]");
            return errorResult;
        }
    }
}
