using System.Collections.Concurrent;
using System.Text.Json;

namespace Emberwatch.Server.Content;

/// <summary>What the server says to players, in the language of their game: "en", "kr", "jp", "tw", or the game's own code ("de", "zh-CN").</summary>
internal static class Texts
{
    private const string English = "en";

    private static readonly Lazy<Dictionary<string, Dictionary<string, string>>> s_own =
        new(static () => JsonSerializer.Deserialize<Dictionary<string, Dictionary<string, string>>>(ContentFiles.Read("texts.json"))!);

    private static readonly ConcurrentDictionary<string, Dictionary<string, string>> s_ofGame = new();

    /// <summary>One of the server's own texts; without one for this key, that it went wrong.</summary>
    public static string Own(string key, string language)
    {
        var texts = s_own.Value.GetValueOrDefault(key) ?? s_own.Value["Unknown"];
        return texts.GetValueOrDefault(language) ?? texts[English];
    }

    /// <summary>A text of the game's own table ("ja-JP"), in English where that lacks it.</summary>
    public static string InTable(string key, string table) =>
        s_ofGame.GetOrAdd(table, Table).GetValueOrDefault(key) ?? s_ofGame.GetOrAdd(English, Table).GetValueOrDefault(key) ?? key;

    private static Dictionary<string, string> Table(string name) =>
        JsonSerializer.Deserialize<Dictionary<string, string>>(ContentFiles.Read($"strings/{name}.json"))!;
}
