/*
 * Picks a delegate by a field's declared type; the caller runs it with the JSON reader on the
 * first token of the value. The delegate consumes that one value and leaves the reader on its last
 * token, so that reading can go on with the next property. A bad value throws JsonException or,
 * from the reader's own getters, InvalidOperationException. The messages carry no position,
 * because TableReader catches both and adds table, row and field.
 */
using System.Reflection;
using System.Text.Json;

namespace HVT;

/// <summary>Marks an int array that the JSON stores as a comma-separated string: "1,2,3".</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class CommaSeparatedAttribute : Attribute;

/// <summary>Converts JSON values to the types of table fields.</summary>
internal static class TableValueConverter
{
    /// <summary>
    /// The type argument matters only to ToEnum, which serves every enum with one method.
    /// </summary>
    public delegate object ValueReader(ref Utf8JsonReader json, Type type);

    /// <summary>
    /// The arm for attributed int arrays must stay before the plain one, which would otherwise take
    /// those fields and reject their strings. A type without an arm throws NotSupportedException,
    /// which TableReader doesn't catch, so a new kind of field needs an arm here.
    /// </summary>
    public static ValueReader GetReader(FieldInfo field) => field.FieldType switch
    {
        var type when type == typeof(int) => static (ref Utf8JsonReader json, Type _) => ToInt(ref json),
        var type when type == typeof(string) => static (ref Utf8JsonReader json, Type _) => json.GetString()!,
        var type when type == typeof(bool) => static (ref Utf8JsonReader json, Type _) => json.GetBoolean(),
        var type when type == typeof(DateTime) => static (ref Utf8JsonReader json, Type _) =>
            json.TryGetDateTime(out var time) ? time : throw new JsonException($"\"{json.GetString()}\" is not a date"),
        var type when type == typeof(int[]) && field.IsDefined(typeof(CommaSeparatedAttribute)) => ToIntArray,
        var type when type == typeof(int[]) => static (ref Utf8JsonReader json, Type _) => ToArray(ref json, ToInt),
        var type when type == typeof(string[]) => static (ref Utf8JsonReader json, Type _) => ToArray(ref json, static (ref Utf8JsonReader json) => json.GetString()!),
        var type when type == typeof(Vector2Int[]) => static (ref Utf8JsonReader json, Type _) => ToArray(ref json, ToVector2Int),
        var type when (Nullable.GetUnderlyingType(type) ?? type).IsEnum => ToEnum,
        var type => throw new NotSupportedException($"{field.DeclaringType!.Name}.{field.Name}: tables can't contain the type {type.Name}."),
    };

    private delegate T ItemReader<out T>(ref Utf8JsonReader json);

    private static T[] ToArray<T>(ref Utf8JsonReader json, ItemReader<T> readItem)
    {
        if (json.TokenType != JsonTokenType.StartArray)
            throw CreateUnexpectedTokenError(ref json);
        var items = new List<T>();
        // Stops on the closing bracket without reading past it. One bad item fails the whole
        // array.
        while (json.Read() && json.TokenType != JsonTokenType.EndArray)
            items.Add(readItem(ref json));
        return [.. items];
    }

    /// <summary>
    /// The token type is tested first because TryGetInt32 throws on anything but a number.
    /// Fractions and values outside the int range fail as well, such as 1.5 or 3000000000.
    /// </summary>
    private static int ToInt(ref Utf8JsonReader json) =>
        json.TokenType == JsonTokenType.Number && json.TryGetInt32(out var number) ? number : throw CreateConversionError();

    /// <summary>Reads an enum member by its case-insensitive name or by its number.</summary>
    private static object ToEnum(ref Utf8JsonReader json, Type type)
    {
        // Enum.ToObject and Enum.TryParse need the enum itself, not its nullable wrapper.
        type = Nullable.GetUnderlyingType(type) ?? type;
        if (json.TokenType == JsonTokenType.Number)
            return Enum.ToObject(type, ToInt(ref json));
        var name = json.GetString();
        // The exact spelling is tried first, so it wins if two members differ only in case.
        return Enum.TryParse(type, name, out var member) || Enum.TryParse(type, name, ignoreCase: true, out member)
            ? member
            : throw new JsonException($"\"{name}\" is not a value of {type.Name}");
    }

    /// <summary>Reads a comma-separated string or a single number. 0 and an empty string give an empty array.</summary>
    private static object ToIntArray(ref Utf8JsonReader json, Type type)
    {
        // "4,0,7" gives [4, 0, 7]. An empty piece, as in "4,,7", fails the whole value.
        if (json.TokenType == JsonTokenType.String)
            return json.GetString() is { Length: > 0 } text ? Array.ConvertAll(text.Split(','), ToInt) : [];
        if (GetTokenName(ref json) != "Integer")
            throw CreateUnexpectedTokenError(ref json);
        var number = ToInt(ref json);
        // Only the bare number 0 means an empty array: 7 gives [7], while the string "0" gives
        // [0].
        return number == 0 ? [] : new[] { number };
    }

    /// <summary>Reads a string of the form "x_y".</summary>
    private static Vector2Int ToVector2Int(ref Utf8JsonReader json)
    {
        if (json.TokenType == JsonTokenType.Null)
            return default;
        if (json.TokenType != JsonTokenType.String)
            throw CreateUnexpectedTokenError(ref json);
        // "3_5" gives (3, 5). Further pieces are ignored, but a single piece such as "3" fails.
        return json.GetString()!.Split('_') is [var x, var y, ..] ? new Vector2Int(ToInt(x), ToInt(y)) : throw CreateConversionError();
    }

    private static int ToInt(string text) =>
        int.TryParse(text, out var number) ? number : throw CreateConversionError();

    private static JsonException CreateConversionError() => new("json converting fail");

    private static JsonException CreateUnexpectedTokenError(ref Utf8JsonReader json) => new("Unexpected token:" + GetTokenName(ref json));

    /// <summary>
    /// Looks at the raw digits, so 1.0 and 1e3 count as Float even though their values are whole.
    /// </summary>
    private static string GetTokenName(ref Utf8JsonReader json) => json.TokenType switch
    {
        JsonTokenType.Number => json.ValueSpan.IndexOfAny(".eE"u8) < 0 ? "Integer" : "Float",
        JsonTokenType.True or JsonTokenType.False => "Boolean",
        var other => other.ToString(),
    };
}
