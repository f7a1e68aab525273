using System.Text;
using System.Text.Json;

namespace Emberwatch.ContentBuilder;

internal static class Json
{
    /// <summary>Parses JSON. Throws a <see cref="ContentException"/> for syntax errors and duplicate properties.</summary>
    public static JsonElement Parse(string file, string text)
    {
        try
        {
            using var json = JsonDocument.Parse(text);
            if (FindDuplicateProperty(text) is var (name, line))
                throw new ContentException(file, line, $"duplicate property '{name}'.");
            return json.RootElement.Clone();
        }
        catch (JsonException error)
        {
            throw new ContentException(file, (int)(error.LineNumber ?? 0) + 1, error.Message);
        }
    }

    private static (string Name, int Line)? FindDuplicateProperty(string text)
    {
        var bytes = Encoding.UTF8.GetBytes(text);
        var reader = new Utf8JsonReader(bytes);
        var names = new Stack<HashSet<string>>();
        while (reader.Read())
            switch (reader.TokenType)
            {
                case JsonTokenType.StartObject:
                    names.Push([]);
                    break;
                case JsonTokenType.EndObject:
                    names.Pop();
                    break;
                case JsonTokenType.PropertyName when reader.GetString()! is var name && !names.Peek().Add(name):
                    return (name, bytes.AsSpan(0, (int)reader.TokenStartIndex).Count((byte)'\n') + 1);
            }
        return null;
    }
}
