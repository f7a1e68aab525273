/*
 * Turns compact texts in table fields into arrays and pairs of numbers while Newtonsoft.Json reads
 * a row. Each converter branches on the token type and parses numbers with the shared ToInt.
 * Malformed text and unexpected tokens end in an exception that carries the JSON path and
 * position.
 */
using System.Globalization;
using Newtonsoft.Json;

namespace HVT;

/// <summary>Reads "1,2,3" into an array of whole numbers. 0 and the empty text stand for none.</summary>
public sealed class StringIntArrayConverter : TableConverter
{
    public override bool CanConvert(Type objectType) => objectType == typeof(int[]);

    public override object ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer)
    {
        switch (reader.TokenType)
        {
            case JsonToken.Null:
                return Array.Empty<int>();
            case JsonToken.String when (string)reader.Value! is var text:
                // Each piece must be a number, so "1,,2" fails on its empty middle piece.
                return text.Length == 0 ? [] : Array.ConvertAll(text.Split(','), piece => ToInt(reader, piece));
            // A single number may stand without quotes: 7 becomes [7]. Going through text makes
            // ToInt reject values beyond the int range.
            case JsonToken.Integer when ToInt(reader, Convert.ToString(reader.Value, CultureInfo.InvariantCulture)!) is var number:
                return number == 0 ? [] : new[] { number };
            default:
                throw Unexpected(reader);
        }
    }
}

/// <summary>Reads "x_y" into a pair of whole numbers.</summary>
public sealed class Vector2IntConverter : TableConverter
{
    /// <summary>
    /// Accepts every type, so attach it to individual fields; in a serializer's converter list it
    /// would claim all values.
    /// </summary>
    public override bool CanConvert(Type objectType) => true;

    public override object ReadJson(JsonReader reader, Type objectType, object? existingValue, JsonSerializer serializer)
    {
        switch (reader.TokenType)
        {
            case JsonToken.Null:
                return default(Vector2Int);
            case JsonToken.String:
                var pieces = ((string)reader.Value!).Split('_');
                // "3_4" gives (3, 4), "3" fails, and pieces after the second are ignored.
                return pieces.Length < 2 ? throw Fail(reader) : new Vector2Int(ToInt(reader, pieces[0]), ToInt(reader, pieces[1]));
            default:
                throw Unexpected(reader);
        }
    }
}

/// <summary>What the converters of table fields share: they only read, and their errors say where.</summary>
public abstract class TableConverter : JsonConverter
{
    public override bool CanWrite => false;

    public override void WriteJson(JsonWriter writer, object? value, JsonSerializer serializer) => throw new NotSupportedException();

    protected static int ToInt(JsonReader reader, string text) =>
        int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) ? number : throw Fail(reader);

    protected static JsonSerializationException Fail(JsonReader reader) => At(reader, "json converting fail");

    protected static JsonSerializationException Unexpected(JsonReader reader) => At(reader, $"Unexpected token:{reader.TokenType}");

    private static JsonSerializationException At(JsonReader reader, string message)
    {
        var line = reader as IJsonLineInfo;
        return new JsonSerializationException(message, reader.Path, line?.LineNumber ?? 0, line?.LinePosition ?? 0, null);
    }
}
