/*
 * Reads the tables from the packed content and from their JSON sources, and compares them by
 * serializing the value of each public property of Table.
 */
using System.Text.Json;

namespace Emberwatch.Game.Tests.MasterData;

public class ShippedTableTests
{
    private static readonly JsonSerializerOptions s_jsonOptions = new() { IncludeFields = true, IgnoreReadOnlyProperties = true };

    [Fact]
    public async Task Packed_tables_equal_their_JSON_sources()
    {
        GameContent.MountContent();
        await Table.LoadAsync();
        // The spread serializes at once, so this snapshot is complete before the second load
        // replaces the tables.
        var packed = SerializeTables();
        Table.LoadFromJson(Path.Combine(GameContent.Root, "content", "tables"));
        Assert.Equal(SerializeTables(), packed);
        Assert.DoesNotContain("{}", packed);

        static IEnumerable<string> SerializeTables() => [.. typeof(Table).GetProperties().Select(static it => JsonSerializer.Serialize(it.GetValue(null), s_jsonOptions))];
    }
}
