using System.Text.Json;

namespace Emberwatch.Server.Content;

/// <summary>Game content that the services need, embedded in this assembly.</summary>
internal static class ContentFiles
{
    private const string MasterFolder = "master/";

    public static IEnumerable<string> MasterFileNames => typeof(ContentFiles).Assembly.GetManifestResourceNames()
        .Where(static name => name.StartsWith(MasterFolder, StringComparison.Ordinal))
        .Select(static name => Path.GetFileNameWithoutExtension(name));

    public static byte[] ReadMasterFile(string name) => Read($"{MasterFolder}{name}.json");

    /// <summary>Reads the rows of a table. The properties of <typeparamref name="T"/> are named like the columns.</summary>
    public static T[] ReadTable<T>(string name) => ParseRows<T>(Read($"tables/{name}.json"), "list");

    public static T[] ParseRows<T>(byte[] json, string list)
    {
        using var document = JsonDocument.Parse(json);
        return document.RootElement.GetProperty(list).Deserialize<T[]>(JsonSerializerOptions.Web)!;
    }

    public static string[] ReadWords(string name) => System.Text.Encoding.UTF8.GetString(Read($"texts/{name}.txt")).Trim().Split(',');

    public static string[] ReadLines(string name) =>
        System.Text.Encoding.UTF8.GetString(Read($"texts/{name}.txt")).Split('\n', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries);

    public static bool Exists(string name) => typeof(ContentFiles).Assembly.GetManifestResourceInfo(name) is not null;

    public static byte[] Read(string name)
    {
        using var stream = typeof(ContentFiles).Assembly.GetManifestResourceStream(name)
            ?? throw new FileNotFoundException($"The server was built without content/{name}.");
        var bytes = new byte[stream.Length];
        stream.ReadExactly(bytes);
        return bytes;
    }
}
