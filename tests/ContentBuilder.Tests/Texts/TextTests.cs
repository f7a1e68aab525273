using System.Text.Json;
using System.Text.RegularExpressions;
using HVT;

namespace Emberwatch.ContentBuilder.Tests.Texts;

public partial class TextTests
{
    private static readonly Dictionary<string, string> English = ReadTexts("en"), Korean = ReadTexts("ko");

    public TextTests() => GameContent.Load();

    public static TheoryData<string> Languages => [.. Directory.GetFiles(Path.Combine(GameContent.Folder, "strings"), "*.json").Select(file => Path.GetFileNameWithoutExtension(file))];

    [Theory, MemberData(nameof(Languages))]
    public void String_tables_have_no_duplicate_keys(string language)
    {
        var lines = File.ReadAllLines(Path.Combine(GameContent.Folder, "strings", language + ".json"))[1..^1];
        Assert.Empty(lines.Select(line => line.Split('"')[1]).GroupBy(key => key).Where(group => group.Count() > 1).Select(group => group.Key));
    }

    [Theory, MemberData(nameof(Languages))]
    public void Texts_have_the_same_arguments_in_every_language(string language)
    {
        using var errors = new ErrorCollector();
        foreach (var (key, text) in ReadTexts(language))
        {
            if (!errors.Require(English.TryGetValue(key, out var english), $"{key} doesn't exist in English"))
                continue;
            errors.Require(GetArguments(english!).SetEquals(GetArguments(text)), $"{key} has different arguments than in English");
            errors.Require(text.Trim() == text && text.Length > 0 && !text.Contains("  "), $"{key}: empty, or has superfluous spaces");
            errors.Require(Record.Exception(() => string.Format(text, 1.5f, 2, 3, 4)) == null, $"{key}: invalid format string");
            errors.Require(!PercentagePattern().IsMatch(english!) || PercentagePattern().IsMatch(text), $"{key} must format its argument as a percentage, because it is a fraction");
        }
    }

    [Fact]
    public void Texts_use_only_the_arguments_they_get_and_show_fractions_as_percentages()
    {
        using var errors = new ErrorCollector();
        foreach (var key in Table.Trait.Values.Select(trait => trait.desc).Concat(Table.Mission.Values.Select(mission => mission.mission_desc)))
            errors.Require(GetArguments(English[key]).IsSubsetOf(["0"]), $"{key} uses more arguments than it receives");
        foreach (var key in (string[])["character_upgrade_ability_damage_inc", "character_upgrade_ability_skillrange", "character_upgrade_ability_cooltime", "character_upgrade_ability_crit_rate", "talent_desc_defense", "talent_desc_heal"])
            errors.Require(PercentagePattern().IsMatch(English[key]), $"{key} must format its argument as a percentage, because it is a fraction");

        // This key isn't a text, but the name of the title's image.
        errors.Require((English["intro_title_obj_name"], Korean["intro_title_obj_name"]) == ("title_en", "title_kr"), "intro_title_obj_name must be title_en or title_kr");
        errors.Require(English["outgame_setting_lang_zh_cht"] == "简体中文" && English["outgame_setting_lang_zh_chs"] == "繁體中文", "the names of the two Chinese languages must be swapped, because the game swaps their keys");
    }

    [Fact]
    public void Every_text_key_in_the_code_exists()
    {
        using var errors = new ErrorCollector();
        var source = Path.Combine(GameContent.Folder, "..", "src", "Game");
        foreach (var folder in Directory.GetDirectories(source).Where(folder => Path.GetFileName(folder) is not ("bin" or "obj")))
            foreach (var file in Directory.GetFiles(folder, "*.cs", SearchOption.AllDirectories))
                foreach (Match key in KeyInCodePattern().Matches(File.ReadAllText(file)))
                    errors.Require(English.ContainsKey(key.Groups[1].Value), $"{Path.GetFileName(file)}: text '{key.Groups[1].Value}' doesn't exist");
    }

    [Theory, MemberData(nameof(Languages))]
    public void Suggested_nicknames_are_valid(string language)
    {
        using var errors = new ErrorCollector();
        string[] Parts(string file) => File.ReadAllText(Path.Combine(GameContent.Folder, "texts", language == "en" ? file + ".txt" : $"{file}.{language}.txt")).Split(',');
        var (first, second) = (Parts("nickname_prefix"), Parts("nickname_suffix"));
        foreach (var part in first.Concat(second))
            errors.Require(part.Length > 0 && part.Trim() == part && !PlayerOutgamePlayer.CheckingSpecialText(part), $"'{part}' is empty or contains a forbidden character");
        errors.Require(first.Max(part => part.Length) + 1 + second.Max(part => part.Length) <= 15, "the longest nickname has more than 15 characters");

        // The game splits the list at these characters. An empty entry would match every name and reject it.
        var bad = File.ReadAllText(Path.Combine(GameContent.Folder, "texts", "badWords.txt")).Split(',', ' ', '\n');
        errors.Require(bad.All(word => word.Length > 0 && !word.Contains('\r')), "badWords.txt: an empty entry");
        foreach (var name in first.SelectMany(_ => second, (a, b) => (a + b).Replace(" ", "")))
            errors.Require(!bad.Any(name.Contains), $"'{name}' contains a bad word");
    }

    private static Dictionary<string, string> ReadTexts(string language) =>
        JsonSerializer.Deserialize<Dictionary<string, string>>(File.ReadAllText(Path.Combine(GameContent.Folder, "strings", language + ".json")))!;

    private static HashSet<string> GetArguments(string text) => [.. ArgumentPattern().Matches(text).Select(match => match.Groups[1].Value)];

    [GeneratedRegex(@"\{(\d)")]
    private static partial Regex ArgumentPattern();

    // Some languages have a space before the percent sign.
    [GeneratedRegex(@"\{0:[0#.]+[\u00a0\u202f]?%\}")]
    private static partial Regex PercentagePattern();

    // The names of ads look like text keys, but have no text.
    [GeneratedRegex("(?<!RequestAds\\()\"((?:outgame|ingame|toast_popup|button|notice|label|intro|common|ui_popup|ui_shop|item_tier|stat_name|talent_desc|talent_name|equip_desc|shop_box|shop_specialoffer)_[A-Za-z0-9_]*[A-Za-z0-9])\"")]
    private static partial Regex KeyInCodePattern();
}
