using System.Text;

namespace Bramwick.Core;

/// <summary>
/// Files in the player's folder. Names are plain file names; a file is always replaced whole, so a crash leaves the last good one.
/// </summary>
public static partial class AppUtil
{
    private static string StreamingAssetsPath => Path.Combine(AppContext.BaseDirectory, "StreamingAssets");

    public static bool ExistBinaryFile(string name) => File.Exists(BinaryPath(name));

    /// <summary>Does not wait for the disk: runs are saved in the middle of a fight, which must not stutter.</summary>
    public static void SaveBinaryFile(string text, string name) => Storage.WriteAtomic(BinaryPath(name), TextRecord.Write(text), toDisk: false);

    /// <summary>Null when there is no such file; one that holds anything but a text is refused.</summary>
    public static string? LoadBinaryData(string name)
    {
        var path = BinaryPath(name);
        if (!File.Exists(path))
            return null;
        try
        {
            return TextRecord.Read(File.ReadAllBytes(path));
        }
        catch (InvalidDataException error)
        {
            throw new InvalidDataException($"{path}: {error.Message}", error);
        }
    }

    public static void DeleteBinaryFile(string name)
    {
        var path = BinaryPath(name);
        if (!File.Exists(path))
            return;
        File.Delete(path);
        File.Delete(path + ".meta");
    }

    public static void SaveFilePersistentDataPath(byte[] bytes, string fileName) => Storage.WriteAtomic(PersistentPath(fileName), bytes);

    public static void DeletePersistentDataPathFile(string fileName) => DeleteFile_Path(PersistentPath(fileName));

    public static void DeleteFile_Path(string path)
    {
        if (ExistFile(path))
            File.Delete(path);
    }

    public static bool ExistFile(string path) => path.Length > 0 && File.Exists(path);

    public static void SaveTextFile_Path(string text, string path) =>
        Storage.WriteAtomic(path, [.. Encoding.Unicode.Preamble, .. Encoding.Unicode.GetBytes(text + "\n")]);

    public static void SaveTextFile_StreamingAssetPath(string text, string fileName) => SaveTextFile_Path(text, StreamingPath(fileName));

    /// <summary>The first line; null when the file is empty.</summary>
    public static string? LoadTextFile_Path(string path)
    {
        using var reader = new StreamReader(path);
        return reader.ReadLine();
    }

    public static string? LoadTextFile_StreamingAssetPath(string fileName) => LoadTextFile_Path(StreamingPath(fileName));

    public static void DeleteTextFile_StreamingAssetPath(string fileName) => DeleteFile_Path(StreamingPath(fileName));

    internal static string PersistentPath(string fileName) => Storage.PathOf(Plain(fileName));

    private static string BinaryPath(string name) => PersistentPath(name + ".bytes");

    private static string StreamingPath(string fileName) => Path.Combine(StreamingAssetsPath, Plain(fileName));

    /// <summary>A name can't lead out of its folder.</summary>
    private static string Plain(string name) =>
        name is "" or "." or ".." || name.AsSpan().ContainsAny('/', '\\', ':')
            ? throw new ArgumentException($"\"{name}\" is no plain file name.", nameof(name))
            : name;
}
