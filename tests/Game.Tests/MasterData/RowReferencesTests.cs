using System.Text.RegularExpressions;

namespace Emberwatch.Game.Tests.MasterData;

public sealed class RowReferencesTests : IDisposable
{
    public RowReferencesTests() => GameContent.MountContent();

    public void Dispose() => GameContent.LoadTables();

    [Theory]
    [InlineData("stage", "name")]
    [InlineData("stage", "res_icon")]
    [InlineData("stage", "reward_icon")]
    [InlineData("stage", "sequence")]
    [InlineData("camp_expedition", "resource")]
    [InlineData("camp_expedition", "reward")]
    [InlineData("talent", "resource")]
    [InlineData("character", "desc")]
    [InlineData("unlock", "desc")]
    [InlineData("monster_skill", "attack_sound")]
    [InlineData("monster_skill", "res_1")]
    [InlineData("product", "background")]
    [InlineData("product", "pay_key")]
    [InlineData("equip", "equip_trait")]
    [InlineData("skill", "res_weapon")]
    [InlineData("boss_season", "resource")]
    [InlineData("boss_season", "group_default")]
    [InlineData("item_group", "initial_item")]
    [InlineData("character_upgrade", "target")]
    [InlineData("stage", "special_rule")]
    public void A_misspelled_reference_is_reported_with_file_and_line(string table, string column)
    {
        var rows = File.ReadAllLines(GetTablePath(table));
        var name = new Regex($"(?<=\"{column}\":\\[?\"?)[\\w./]+");
        var lineIndex = Array.FindIndex(rows, name.IsMatch);
        var misspelledName = name.Match(rows[lineIndex]) + "9";
        rows[lineIndex] = name.Replace(rows[lineIndex], misspelledName);
        Table.LoadFromJson(it => it == table ? string.Join('\n', rows) : File.ReadAllText(GetTablePath(it)));

        var fault = Assert.Single(CheckCommand.FindMissingReferences());
        Assert.StartsWith($"content/tables/{table}.json({lineIndex + 1}): ", fault);
        Assert.Contains(misspelledName, fault);
    }

    [Theory]
    [InlineData("sound", 422051)]
    [InlineData("product", 263002)]
    [InlineData("product", 260012)]
    [InlineData("currency", 100012)]
    [InlineData("stage", 41001)]
    public void A_missing_row_is_reported_even_if_only_code_refers_to_it(string table, int key)
    {
        Table.LoadFromJson(it => string.Join('\n', File.ReadLines(GetTablePath(it)).Where(row => it != table || !row.StartsWith($"{{\"key_number\":{key},"))));
        Assert.Contains(CheckCommand.FindMissingReferences(), fault => fault.StartsWith($"content/tables/{table}.json(") && fault.Contains($"there is no row {key}, "));
    }

    private static string GetTablePath(string table) => Path.Combine(GameContent.Root, "content", "tables", table + ".json");
}
