namespace Qel.Network.Utils;

public static class FileUtils
{
    /// <summary>Where files lie that are read as they are.</summary>
    public static string StreamingAssets { get; set; } = AppContext.BaseDirectory;

    /// <summary>Reads at once, blocking: a waiting main thread could not take the answer of a task.</summary>
    public static string LoadTextFromStreamingAssetsFile(string filePath) => File.ReadAllText(Path.Combine(StreamingAssets, filePath));
}
