using System.Reflection;
using System.Text;
using System.Text.Json;
using HVT;

namespace Emberwatch.ContentBuilder.Tests.Tables;

/// <summary>The game silently ignores misspelled fields and missing lists, so these tests look for them.</summary>
public class TableFormatTests
{
    /// <summary>The row class of each table.</summary>
    private static readonly Dictionary<string, Type> RowClasses = GetTableNames().ToDictionary(name => name, GetRowClass);

    public static TheoryData<string> TableNames => [.. GetTableNames()];

    [Theory, MemberData(nameof(TableNames))]
    public void A_table_has_one_row_per_line_and_only_fields_of_its_row_class(string table)
    {
        using var errors = new ErrorCollector();
        var text = File.ReadAllText(Path.Combine(GameContent.Folder, "tables", table + ".json"));
        var lines = text.Split('\n');
        Assert.True(!text.Contains('\r') && lines[0] == "{\"list\":[" && lines is [.., "]}", ""], "The file must consist of the line {\"list\":[, one line per row, and the line ]}.");

        var fields = RowClasses[table].GetFields().ToDictionary(field => field.Name);
        for (var i = 1; i < lines.Length - 2; i++)
        {
            var seen = new HashSet<string>();
            var reader = new Utf8JsonReader(Encoding.UTF8.GetBytes(lines[i].TrimEnd(',')));
            while (reader.Read())
            {
                if (reader.TokenType != JsonTokenType.PropertyName || reader.CurrentDepth != 1)
                    continue;
                var member = reader.GetString()!;
                var where = $"{table}.json({i + 1}): {member}";
                reader.Read();
                errors.Require(seen.Add(member), $"{where} is duplicated");
                if (!errors.Require(fields.TryGetValue(member, out var field), $"{where} is not a field of {RowClasses[table].Name}"))
                    continue;
                errors.Require(reader.TokenType != JsonTokenType.Null && (reader.TokenType != JsonTokenType.Number || reader.TryGetInt32(out _)), $"{where} must be an integer, string, boolean or list");
            }

            // The game would read a missing list as an empty one.
            foreach (var list in fields.Values.Where(field => field.FieldType.IsArray))
                errors.Require(seen.Contains(list.Name), $"{table}.json({i + 1}): {list.Name} is missing");
        }
    }

    [Fact]
    public void The_table_and_the_game_have_the_same_constants()
    {
        var json = JsonDocument.Parse(File.ReadAllText(Path.Combine(GameContent.Folder, "tables", "const.json")));
        var names = json.RootElement.GetProperty("list").EnumerateArray().Select(row => row.GetProperty("const_name").GetString()!).Order(StringComparer.Ordinal);
        Assert.Equal(typeof(ConstInfo).GetFields(BindingFlags.Public | BindingFlags.Instance).Select(field => field.Name).Order(StringComparer.Ordinal), names);
    }

    private static IEnumerable<string> GetTableNames() => Directory.GetFiles(Path.Combine(GameContent.Folder, "tables")).Select(file => Path.GetFileNameWithoutExtension(file)!).Order(StringComparer.Ordinal);

    private static Type GetRowClass(string table)
    {
        var property = table switch
        {
            "const" => null,
            "profile" => "CharacterProfile",
            "event_attend" => "Attend",
            "camp_expedition" => "Camp_Expedition",
            "item_ingame" => "Item_Ingame",
            _ => string.Concat(table.Split('_').Select(word => char.ToUpperInvariant(word[0]) + word[1..])),
        };
        if (property == null)
            return typeof(ConstInfoRaw);
        var row = typeof(Table).GetProperty(property)!.PropertyType.GetGenericArguments()[1];
        return row.IsGenericType ? row.GetGenericArguments()[0] : row;
    }
}
