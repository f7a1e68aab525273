using System.Text.Json;
using System.Text.RegularExpressions;

namespace Emberwatch.Game.Tests.MasterData;

/// <summary>The tables that players get.</summary>
public partial class ShippedTableTests
{
    private static readonly JsonSerializerOptions s_fields = new() { IncludeFields = true, IgnoreReadOnlyProperties = true };

    [Fact]
    public async Task Packed_tables_hold_what_the_designers_wrote()
    {
        Project.MountContent();
        await Table.LoadAsync();
        var packed = Tables();
        Table.LoadPlain(Path.Combine(Project.Root, "content", "tables"));
        Assert.Equal(Tables(), packed);
        Assert.DoesNotContain("{}", packed);

        static IEnumerable<string> Tables() => [.. typeof(Table).GetProperties().Select(static it => JsonSerializer.Serialize(it.GetValue(null), s_fields))];
    }

    /// <summary>The reader skips what it does not know, so a misspelt name would go unseen.</summary>
    [Fact]
    public void Every_name_in_a_table_is_known()
    {
        var files = new List<string>();
        Table.LoadPlain(file =>
        {
            files.Add(file);
            return null;
        });
        var unknown = new List<string>();
        foreach (var (file, table) in files.Zip(typeof(Table).GetProperties()))
        {
            var row = file == "const" ? typeof(ConstInfoRaw) : table.PropertyType.GenericTypeArguments[1];
            row = row.IsGenericType ? row.GenericTypeArguments[0] : row;
            using var json = JsonDocument.Parse(File.ReadAllText(Path.Combine(Project.Root, "content", "tables", file + ".json")));
            var rows = json.RootElement.GetProperty("list").EnumerateArray().ToList();
            unknown.AddRange(from it in rows from member in it.EnumerateObject() where row.GetField(member.Name) is null select $"{file}: {member.Name}");
            if (file == "const")
                unknown.AddRange(from it in rows let name = it.GetProperty("const_name").GetString()! where typeof(ConstInfo).GetField(name) is null select $"const: {name}");
        }
        Assert.Empty(unknown.Distinct());
    }

    [Fact]
    public async Task Every_row_is_sound()
    {
        Project.MountContent();
        await Table.LoadAsync();
        using var log = new LogCatcher();
        Table.VerifyInfo();
        // Skills, projectiles and heroes name objects whose templates have a check of their own.
        log.Lines.RemoveAll(static line => NamedObject().IsMatch(line));
        Assert.True(log.Lines.Count == 0, string.Join('\n', log.Lines));
    }

    [GeneratedRegex(@"^\[HVT\.(Skill|Projectile|Character|MonsterSkill)Info\..* pName:(res|resource_path|res_1|res_dmg_eff)\.")]
    private static partial Regex NamedObject();
}
