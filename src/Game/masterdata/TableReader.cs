using System.Text.Json;

namespace HVT;

/// <summary>
/// Reads the rows of a table file: <c>{"list":[{...}, ...]}</c>. A missing field becomes 0, false or empty, whatever its
/// initializer; null keeps the initializer; unknown members are skipped.
/// Hand-written because startup waits for 44 tables, and a general-purpose serializer would spend most of
/// that time on its own setup.
/// </summary>
internal static class TableReader
{
    /// <summary>
    /// Collects the errors of all tables. Only set by tools: if null, as in the game, the first error aborts loading.
    /// </summary>
    public static List<TableException>? Errors { get; set; }

    /// <summary>The current read position, for error messages.</summary>
    private struct TablePosition()
    {
        public int RowNumber;
        public string Field = "";
        public object? Row;
    }

    public static List<T> Read<T>(string table, ReadOnlySpan<byte> json) where T : class, new()
    {
        var reader = new Utf8JsonReader(json);
        List<T>? rows = null;
        var position = new TablePosition();
        try
        {
            Expect(ref reader, JsonTokenType.StartObject);
            while (reader.Read() && reader.TokenType == JsonTokenType.PropertyName)
            {
                var isList = reader.ValueTextEquals("list"u8);
                reader.Read();
                if (isList && reader.TokenType == JsonTokenType.StartArray)
                    rows = ReadRows<T>(table, ref reader, ref position);
                else
                    reader.Skip();
            }
            if (reader.Read())
                throw new JsonException("unexpected data after the end of the JSON object");
        }
        catch (Exception error) when (error is JsonException or InvalidOperationException)
        {
            ReportError(CreateException(table, position, error));
            return rows ?? [];
        }
        return rows ?? throw new TableException(table, 0, "list", "the file has no rows");
    }

    public static void ReportError(TableException error)
    {
        if (Errors == null)
            throw error;
        Errors.Add(error);
    }

    private static List<T> ReadRows<T>(string table, ref Utf8JsonReader reader, ref TablePosition position) where T : class, new()
    {
        var rows = new List<T>();
        var deserializer = new RowDeserializer(typeof(T), new T());
        if (Errors != null)
            deserializer.OnUnknownMember = column => ReportError(new TableException(table, rows.Count + 1, column, "unknown column"));
        while (reader.Read() && reader.TokenType != JsonTokenType.EndArray)
        {
            position = new TablePosition { RowNumber = rows.Count + 1 };
            if (reader.TokenType != JsonTokenType.StartObject)
                throw new JsonException(reader.TokenType == JsonTokenType.Null ? "the row is null" : "the row is not a JSON object");
            var row = new T();
            position.Row = row;
            ReadRow(table, deserializer, ref reader, ref position);
            if (row is TableInfo info)
                info.RowNumber = position.RowNumber;
            rows.Add(row);
        }
        position = new TablePosition();
        return rows;
    }

    private static void ReadRow(string table, RowDeserializer deserializer, ref Utf8JsonReader reader, ref TablePosition position)
    {
        var depth = reader.CurrentDepth;
        while (reader.TokenType != JsonTokenType.EndObject || reader.CurrentDepth > depth)
            try
            {
                deserializer.Read(ref reader, position.Row!, ref position.Field);
            }
            catch (Exception error) when (Errors != null && error is JsonException or InvalidOperationException)
            {
                ReportError(CreateException(table, position, error));
                // Skip the rest of the invalid value.
                while (reader.CurrentDepth > depth + 1 && reader.Read())
                { }
                reader.Skip();
            }
    }

    private static TableException CreateException(string table, in TablePosition position, Exception error) =>
        new(table, position.RowNumber, position.Field, error.Message + FormatKey(position.Row), error);

    private static string FormatKey(object? row) =>
        row?.GetType().GetField("key_number")?.GetValue(row) is int and not 0 and var key ? $" (key_number {key})" : "";

    private static void Expect(ref Utf8JsonReader reader, JsonTokenType token)
    {
        if (!reader.Read() || reader.TokenType != token)
            throw new JsonException("the file is not a JSON object");
    }
}
