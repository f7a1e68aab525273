using System.Text;

namespace Bramwick.Core;

/// <summary>
/// Reads and writes files in the player's data folder, or in "StreamingAssets" next to the program. Writes are atomic:
/// after a crash, the previous version is still there.
/// </summary>
public static partial class AppUtil
{
    private static string StreamingAssetsPath => Path.Combine(AppContext.BaseDirectory, "StreamingAssets");

    public static bool ExistBinaryFile(string name) => File.Exists(GetBinaryPath(name));

    /// <summary>
    /// Writes a file without flushing it to disk: battles are saved while they run, and a flush would make them
    /// stutter.
    /// </summary>
    public static void SaveBinaryFile(string text, string name) => Storage.WriteAtomic(GetBinaryPath(name), NrbfString.Write(text), flushToDisk: false);

    /// <summary>Returns null if the file doesn't exist. Throws <see cref="InvalidDataException"/> if it is damaged.</summary>
    public static string? LoadBinaryData(string name)
    {
        var path = GetBinaryPath(name);
        if (!File.Exists(path))
            return null;
        try
        {
            return NrbfString.Read(File.ReadAllBytes(path));
        }
        catch (InvalidDataException error)
        {
            throw new InvalidDataException($"{path}: {error.Message}", error);
        }
    }

    public static void DeleteBinaryFile(string name)
    {
        var path = GetBinaryPath(name);
        if (!File.Exists(path))
            return;
        File.Delete(path);
        File.Delete(path + ".meta");
    }

    public static void SaveFilePersistentDataPath(byte[] bytes, string fileName) => Storage.WriteAtomic(GetPersistentPath(fileName), bytes);

    public static void DeletePersistentDataPathFile(string fileName) => DeleteFile_Path(GetPersistentPath(fileName));

    public static void DeleteFile_Path(string path)
    {
        if (ExistFile(path))
            File.Delete(path);
    }

    public static bool ExistFile(string path) => path.Length > 0 && File.Exists(path);

    public static void SaveTextFile_Path(string text, string path) =>
        Storage.WriteAtomic(path, [.. Encoding.Unicode.Preamble, .. Encoding.Unicode.GetBytes(text + "\n")]);

    public static void SaveTextFile_StreamingAssetPath(string text, string fileName) => SaveTextFile_Path(text, GetStreamingAssetsPath(fileName));

    /// <summary>Returns the first line, or null if the file is empty.</summary>
    public static string? LoadTextFile_Path(string path)
    {
        using var reader = new StreamReader(path);
        return reader.ReadLine();
    }

    public static string? LoadTextFile_StreamingAssetPath(string fileName) => LoadTextFile_Path(GetStreamingAssetsPath(fileName));

    public static void DeleteTextFile_StreamingAssetPath(string fileName) => DeleteFile_Path(GetStreamingAssetsPath(fileName));

    internal static string GetPersistentPath(string fileName) => Storage.GetPath(ValidateFileName(fileName));

    private static string GetBinaryPath(string name) => GetPersistentPath(name + ".bytes");

    private static string GetStreamingAssetsPath(string fileName) => Path.Combine(StreamingAssetsPath, ValidateFileName(fileName));

    /// <summary>Rejects names that contain a path, which could lead out of the folder.</summary>
    private static string ValidateFileName(string name) =>
        name is "" or "." or ".." || name.AsSpan().ContainsAny('/', '\\', ':')
            ? throw new ArgumentException($"\"{name}\" is not a valid file name. Paths are not allowed.", nameof(name))
            : name;
}
