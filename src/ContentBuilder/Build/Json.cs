using System.Text.Json;

namespace Emberwatch.ContentBuilder;

internal static class Json
{
    /// <summary>Parses a text and says in which line it is broken.</summary>
    public static JsonElement Parse(string file, string text)
    {
        try
        {
            using var json = JsonDocument.Parse(text);
            return json.RootElement.Clone();
        }
        catch (JsonException error)
        {
            throw new ContentFault(file, (int)(error.LineNumber ?? 0) + 1, error.Message);
        }
    }
}
