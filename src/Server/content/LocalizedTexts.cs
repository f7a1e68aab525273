using System.Collections.Concurrent;
using System.Text.Json;

namespace Emberwatch.Server.Content;

/// <summary>Texts from the game's string tables.</summary>
internal static class LocalizedTexts
{
    private const string English = "en";

    private static readonly ConcurrentDictionary<string, Dictionary<string, string>> s_tables = new();

    /// <summary>Returns a localized text. Falls back to English; null if no table has the key.</summary>
    /// <param name="locale">The client's "Accept-Language" header, such as "ja-JP".</param>
    public static string? Find(string key, string locale) =>
        s_tables.GetOrAdd(locale, Load).GetValueOrDefault(key) ?? s_tables.GetOrAdd(English, Load).GetValueOrDefault(key);

    private static Dictionary<string, string> Load(string locale) =>
        ContentFiles.Exists($"strings/{locale}.json") ? JsonSerializer.Deserialize<Dictionary<string, string>>(ContentFiles.Read($"strings/{locale}.json"))! : [];
}
