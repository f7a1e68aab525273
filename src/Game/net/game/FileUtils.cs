namespace Qel.Network.Utils;

public static class FileUtils
{
    /// <summary>Folder of the game's program, with the files that are shipped next to it.</summary>
    public static string StreamingAssetsPath { get; set; } = AppContext.BaseDirectory;

    /// <summary>
    /// Synchronous to avoid a deadlock: callers may block the main thread, on which an async method would continue.
    /// </summary>
    public static string LoadTextFromStreamingAssetsFile(string filePath) => File.ReadAllText(Path.Combine(StreamingAssetsPath, filePath));
}
