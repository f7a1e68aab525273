using System.Text.Json;
using System.Text.RegularExpressions;
using HVT;

namespace Emberwatch.ContentBuilder.Tests.Texts;

public partial class TextTests
{
    private static readonly Dictionary<string, string> English = Read("en"), Korean = Read("ko");

    public TextTests() => GameContent.Load();

    public static TheoryData<string> Languages => [.. Directory.GetFiles(Path.Combine(GameContent.Folder, "strings"), "*.json").Select(file => Path.GetFileNameWithoutExtension(file))];

    [Theory, MemberData(nameof(Languages))]
    public void No_key_of_a_string_table_stands_twice(string language)
    {
        var lines = File.ReadAllLines(Path.Combine(GameContent.Folder, "strings", language + ".json"))[1..^1];
        Assert.Empty(lines.Select(line => line.Split('"')[1]).GroupBy(key => key).Where(group => group.Count() > 1).Select(group => group.Key));
    }

    [Theory, MemberData(nameof(Languages))]
    public void Every_language_takes_the_same_arguments(string language)
    {
        using var faults = new Faults();
        foreach (var (key, text) in Read(language))
        {
            if (!faults.Need(English.TryGetValue(key, out var english), $"{key} is a text that nobody asks for"))
                continue;
            faults.Need(Arguments(english!).SetEquals(Arguments(text)), $"{key} has other arguments than in English");
            faults.Need(text.Trim() == text && text.Length > 0 && !text.Contains("  "), $"{key}: empty, or spaces too many");
            faults.Need(Record.Exception(() => string.Format(text, 1.5f, 2, 3, 4)) == null, $"{key}: broken braces");
            faults.Need(!Percentage().IsMatch(english!) || Percentage().IsMatch(text), $"{key} gets a fraction and must write a percentage");
        }
    }

    [Fact]
    public void Texts_that_get_one_number_ask_for_no_second_and_fractions_become_percentages()
    {
        using var faults = new Faults();
        foreach (var key in Table.Trait.Values.Select(trait => trait.desc).Concat(Table.Mission.Values.Select(mission => mission.mission_desc)))
            faults.Need(Arguments(English[key]).IsSubsetOf(["0"]), $"{key} asks for more than it gets");
        foreach (var key in (string[])["character_upgrade_ability_damage_inc", "character_upgrade_ability_skillrange", "character_upgrade_ability_cooltime", "character_upgrade_ability_crit_rate", "talent_desc_defense", "talent_desc_heal"])
            faults.Need(Percentage().IsMatch(English[key]), $"{key} gets a fraction and must write a percentage");

        // Not a text, but the name of the title's image.
        faults.Need((English["intro_title_obj_name"], Korean["intro_title_obj_name"]) == ("title_en", "title_kr"), "intro_title_obj_name is a switch");
        faults.Need(English["outgame_setting_lang_zh_cht"] == "简体中文" && English["outgame_setting_lang_zh_chs"] == "繁體中文", "the two Chinese names are read crosswise");
    }

    [Fact]
    public void Every_text_that_the_code_names_exists()
    {
        using var faults = new Faults();
        var source = Path.Combine(GameContent.Folder, "..", "src", "Game");
        foreach (var folder in Directory.GetDirectories(source).Where(folder => Path.GetFileName(folder) is not ("bin" or "obj")))
            foreach (var file in Directory.GetFiles(folder, "*.cs", SearchOption.AllDirectories))
                foreach (Match key in KeyInCode().Matches(File.ReadAllText(file)))
                    faults.Need(English.ContainsKey(key.Groups[1].Value), $"{Path.GetFileName(file)}: there is no text '{key.Groups[1].Value}'");
    }

    [Theory, MemberData(nameof(Languages))]
    public void Suggested_names_are_allowed_names(string language)
    {
        using var faults = new Faults();
        string[] Parts(string file) => File.ReadAllText(Path.Combine(GameContent.Folder, "texts", language == "en" ? file + ".txt" : $"{file}.{language}.txt")).Split(',');
        var (first, second) = (Parts("nickname_prefix"), Parts("nickname_suffix"));
        foreach (var part in first.Concat(second))
            faults.Need(part.Length > 0 && part.Trim() == part && !PlayerOutgamePlayer.CheckingSpecialText(part), $"'{part}' is empty or holds a forbidden character");
        faults.Need(first.Max(part => part.Length) + 1 + second.Max(part => part.Length) <= 15, "the longest pair is too long");

        // The game splits the list at these characters. An empty entry would match every name and reject it.
        var bad = File.ReadAllText(Path.Combine(GameContent.Folder, "texts", "badWords.txt")).Split(',', ' ', '\n');
        faults.Need(bad.All(word => word.Length > 0 && !word.Contains('\r')), "badWords.txt: an empty entry");
        foreach (var name in first.SelectMany(_ => second, (a, b) => (a + b).Replace(" ", "")))
            faults.Need(!bad.Any(name.Contains), $"'{name}' holds a bad word");
    }

    private static Dictionary<string, string> Read(string language) =>
        JsonSerializer.Deserialize<Dictionary<string, string>>(File.ReadAllText(Path.Combine(GameContent.Folder, "strings", language + ".json")))!;

    private static HashSet<string> Arguments(string text) => [.. Argument().Matches(text).Select(match => match.Groups[1].Value)];

    [GeneratedRegex(@"\{(\d)")]
    private static partial Regex Argument();

    // Some languages have a space before the percent sign.
    [GeneratedRegex(@"\{0:[0#.]+[\u00a0\u202f]?%\}")]
    private static partial Regex Percentage();

    // The names of ads look like text keys, but have no text.
    [GeneratedRegex("(?<!RequestAds\\()\"((?:outgame|ingame|toast_popup|button|notice|label|intro|common|ui_popup|ui_shop|item_tier|stat_name|talent_desc|talent_name|equip_desc|shop_box|shop_specialoffer)_[A-Za-z0-9_]*[A-Za-z0-9])\"")]
    private static partial Regex KeyInCode();
}
