using System.Reflection;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Newtonsoft.Json.Serialization;

namespace HVT;

/// <summary>A master table that can't be loaded, and where its fault lies.</summary>
public sealed class TableException(string table, int row, string member, string fault, Exception? inner = null)
    : Exception($"Table {table}{(row > 0 ? $", row {row}" : "")}{(member.Length > 0 ? $", field {member}" : "")}: {fault}", inner)
{
    public string Table { get; } = table;

    /// <summary>Place in the file, counted from 1; 0 when the fault is not in a row.</summary>
    public int Row { get; } = row;

    public string Field { get; } = member;
}

/// <summary>The document that every table file holds.</summary>
public sealed class PropertyList<T>
{
    public List<T>? list;
}

/// <summary>
/// Reads the rows of a table. A field that a row leaves out is 0, false or empty, whatever the constructor set;
/// one that is null keeps what the constructor set.
/// </summary>
internal static class TableReader
{
    internal static readonly IContractResolver Fields = new FieldsOnly();

    private static readonly JsonSerializer s_serializer = JsonSerializer.Create(new JsonSerializerSettings
    {
        DefaultValueHandling = DefaultValueHandling.IgnoreAndPopulate,
        NullValueHandling = NullValueHandling.Ignore,
        DateParseHandling = DateParseHandling.None,
        CheckAdditionalContent = true,
        ContractResolver = Fields,
    });

    public static List<T> Read<T>(string table, string json)
    {
        List<T>? rows;
        try
        {
            using var reader = new JsonTextReader(new StringReader(json));
            rows = s_serializer.Deserialize<PropertyList<T>>(reader)?.list;
        }
        catch (JsonException error)
        {
            throw Locate(table, json, error);
        }
        if (rows is null)
            throw new TableException(table, 0, "list", "the file has no rows");
        for (var i = 0; i < rows.Count; i++)
            if (rows[i] is null)
                throw new TableException(table, i + 1, "", "the row is null");
        return rows;
    }

    private static TableException Locate(string table, string json, JsonException error)
    {
        var path = error switch
        {
            JsonReaderException reading => reading.Path,
            JsonSerializationException filling => filling.Path,
            _ => null,
        } ?? "";
        // "list[12].buff_default": the row's number and the field in it.
        var end = path.IndexOf(']');
        if (!path.StartsWith("list[") || end < 0)
            return new TableException(table, 0, path, error.Message, error);
        var index = int.Parse(path.AsSpan(5, end - 5));
        return new TableException(table, index + 1, path[(end + 1)..].TrimStart('.'), $"{error.Message}{KeyOf(json, index)}", error);
    }

    private static string KeyOf(string json, int index)
    {
        try
        {
            return JObject.Parse(json).SelectToken($"list[{index}].key_number") is { } key ? $" (key_number {key})" : "";
        }
        catch (JsonException)
        {
            return "";
        }
    }

    private sealed class FieldsOnly : DefaultContractResolver
    {
        protected override List<MemberInfo> GetSerializableMembers(Type objectType) =>
            [.. objectType.GetFields(BindingFlags.Instance | BindingFlags.Public)];

        protected override JsonProperty CreateProperty(MemberInfo member, MemberSerialization memberSerialization)
        {
            var property = base.CreateProperty(member, memberSerialization);
            if (property.PropertyType == typeof(string))
                property.DefaultValue = "";
            else if (property.PropertyType is { IsArray: true } array)
                property.DefaultValue = Array.CreateInstance(array.GetElementType()!, 0);
            return property;
        }
    }
}
