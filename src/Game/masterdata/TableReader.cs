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
    /// Collects the errors of all tables if a tool sets a list. In the game it is null, and the first error aborts loading.
    /// </summary>
    public static List<TableException>? Faults { get; set; }

    /// <summary>The current read position, for error messages.</summary>
    private struct Place()
    {
        public int Row;
        public string Field = "";
        public object? Data;
    }

    public static List<T> Read<T>(string table, ReadOnlySpan<byte> json) where T : class, new()
    {
        var reader = new Utf8JsonReader(json);
        List<T>? rows = null;
        var at = new Place();
        try
        {
            Expect(ref reader, JsonTokenType.StartObject);
            while (reader.Read() && reader.TokenType == JsonTokenType.PropertyName)
            {
                var isList = reader.ValueTextEquals("list"u8);
                reader.Read();
                if (isList && reader.TokenType == JsonTokenType.StartArray)
                    rows = ReadRows<T>(table, ref reader, ref at);
                else
                    reader.Skip();
            }
            if (reader.Read())
                throw new JsonException("something stands behind the end");
        }
        catch (Exception error) when (error is JsonException or InvalidOperationException)
        {
            Tell(Fault(table, at, error));
            return rows ?? [];
        }
        return rows ?? throw new TableException(table, 0, "list", "the file has no rows");
    }

    public static void Tell(TableException fault)
    {
        if (Faults == null)
            throw fault;
        Faults.Add(fault);
    }

    private static List<T> ReadRows<T>(string table, ref Utf8JsonReader reader, ref Place at) where T : class, new()
    {
        var rows = new List<T>();
        var form = new RowForm(typeof(T), new T());
        if (Faults != null)
            form.Unknown = column => Tell(new TableException(table, rows.Count + 1, column, "no row of this table has such a column"));
        while (reader.Read() && reader.TokenType != JsonTokenType.EndArray)
        {
            at = new Place { Row = rows.Count + 1 };
            if (reader.TokenType != JsonTokenType.StartObject)
                throw new JsonException(reader.TokenType == JsonTokenType.Null ? "the row is null" : "this is no row");
            var row = new T();
            at.Data = row;
            ReadRow(table, form, ref reader, ref at);
            if (row is TableInfo info)
                info.Row = at.Row;
            rows.Add(row);
        }
        at = new Place();
        return rows;
    }

    private static void ReadRow(string table, RowForm form, ref Utf8JsonReader reader, ref Place at)
    {
        var depth = reader.CurrentDepth;
        while (reader.TokenType != JsonTokenType.EndObject || reader.CurrentDepth > depth)
            try
            {
                form.Read(ref reader, at.Data!, ref at.Field);
            }
            catch (Exception error) when (Faults != null && error is JsonException or InvalidOperationException)
            {
                Tell(Fault(table, at, error));
                // Skip the rest of the invalid value.
                while (reader.CurrentDepth > depth + 1 && reader.Read())
                { }
                reader.Skip();
            }
    }

    private static TableException Fault(string table, in Place at, Exception error) =>
        new(table, at.Row, at.Field, error.Message + KeyOf(at.Data), error);

    private static string KeyOf(object? row) =>
        row?.GetType().GetField("key_number")?.GetValue(row) is int and not 0 and var key ? $" (key_number {key})" : "";

    private static void Expect(ref Utf8JsonReader reader, JsonTokenType token)
    {
        if (!reader.Read() || reader.TokenType != token)
            throw new JsonException("the file holds no object");
    }
}
