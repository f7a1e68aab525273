using System.Collections.Concurrent;
using System.Text.Json;

namespace Emberwatch.Server.Content;

/// <summary>Localized messages of the server, and texts from the game's string tables.</summary>
internal static class Texts
{
    private const string English = "en";

    private static readonly Lazy<Dictionary<string, Dictionary<string, string>>> s_serverTexts =
        new(static () => JsonSerializer.Deserialize<Dictionary<string, Dictionary<string, string>>>(ContentFiles.Read("texts.json"))!);

    private static readonly ConcurrentDictionary<string, Dictionary<string, string>> s_gameTexts = new();

    /// <summary>Returns one of the server's own messages; for an unknown key, a general error message.</summary>
    /// <param name="language">"kr", "jp", "tw", or else the game's locale, such as "de".</param>
    public static string GetServerText(string key, string language)
    {
        var texts = s_serverTexts.Value.GetValueOrDefault(key) ?? s_serverTexts.Value["Unknown"];
        return texts.GetValueOrDefault(language) ?? texts[English];
    }

    /// <summary>Returns a text from the game's string table for a locale ("ja-JP"), or else from the English one.</summary>
    public static string GetGameText(string key, string table) =>
        s_gameTexts.GetOrAdd(table, LoadTable).GetValueOrDefault(key) ?? s_gameTexts.GetOrAdd(English, LoadTable).GetValueOrDefault(key) ?? key;

    private static Dictionary<string, string> LoadTable(string name) =>
        JsonSerializer.Deserialize<Dictionary<string, string>>(ContentFiles.Read($"strings/{name}.json"))!;
}
