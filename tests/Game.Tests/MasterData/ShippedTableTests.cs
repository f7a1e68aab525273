using System.Text.RegularExpressions;

namespace Emberwatch.Game.Tests.MasterData;

/// <summary>The tables that players get.</summary>
public partial class ShippedTableTests
{
    [Fact]
    public async Task Packed_tables_hold_what_the_designers_wrote()
    {
        Project.MountContent();
        await Table.LoadAsync();
        var packed = Rows();
        Table.LoadPlain(Path.Combine(Project.Root, "content", "tables"));
        Assert.Equal(Rows(), packed);
        Assert.All(packed.Split('\n'), static line => Assert.DoesNotContain("=[]", line));

        static string Rows() => string.Join('\n', typeof(Table).GetProperties().Select(
            static it => $"{it.Name}={Newtonsoft.Json.JsonConvert.SerializeObject(it.GetValue(null), new Newtonsoft.Json.JsonSerializerSettings { ContractResolver = TableReader.Fields })}"));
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
