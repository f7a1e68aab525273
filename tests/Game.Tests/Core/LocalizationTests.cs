using System.Globalization;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Core;

public sealed class LocalizationTests : IDisposable
{
    private readonly TemporaryPlayerFolder _folder = new();
    private readonly string _originalLanguage = LocalizationManager.GetCurrentLanguageCode();

    public LocalizationTests() => GameContent.MountContent();

    public void Dispose()
    {
        LocalizationManager.SetLanguage(_originalLanguage);
        _folder.Dispose();
    }

    [Fact]
    public void Texts_follow_the_language_and_unknown_keys_are_returned_unchanged()
    {
        Assert.True(LocalizationManager.SetLanguage("en"));
        var english = LocalizationManager.GetLocalizedString("unlock_1");
        Assert.False(LocalizationManager.SetLanguage("EN") || LocalizationManager.SetLanguage("ja"));
        Assert.Equal("en", LocalizationManager.GetCurrentLanguageCode());

        Assert.True(LocalizationManager.SetLanguage("ko"));
        Assert.NotEqual(english, LocalizationManager.GetLocalizedString("unlock_1"));
        Assert.Equal("ko", new EngineLocalizationController().GetCurrentLocale());
        Assert.Equal("no_such_key", LocalizationManager.GetLocalizedString("no_such_key"));
        Assert.Equal(LocalizationManager.GetLocalizedString("unlock_1"), TemplateValues.Translate("unlock_1"));
    }

    /// <summary>
    /// The game's own font contains the letters of <paramref name="few"/> too, because the language menu needs them. It
    /// doesn't contain all letters of <paramref name="more"/>.
    /// </summary>
    [Theory]
    [InlineData("ja-JP", "日本", "日本の")]
    [InlineData("zh-CN", "文", "文们")]
    [InlineData("th", "ไทย", "ไทยก")]
    [InlineData("hi", "ही", "हीक")]
    public void All_texts_of_a_language_use_the_same_font(string code, string few, string more)
    {
        if (!LocalizationManager.SetLanguage(code))
            return; // this machine has no font for the language
        LocalizationManager.GetLocalizedString("unlock_1");
        Assert.Same(GetFontFace(more), GetFontFace(few));
        LocalizationManager.SetLanguage("en");
        LocalizationManager.GetLocalizedString("unlock_1");
        Assert.NotSame(GetFontFace(more), GetFontFace(few)); // in English, the same text uses the game's own font

        static FontFace GetFontFace(string text)
        {
            var layout = new TextLayout { Text = text };
            layout.EnsureLayout();
            return layout.Items[0].Glyph.Face;
        }
    }

    /// <summary>The title screen loads all templates on another thread, which looks up localized texts.</summary>
    [Fact]
    public void A_language_change_isnt_undone_by_a_thread_that_still_loads_the_old_one()
    {
        LocalizationManager.SetLanguage("ko");
        var korean = LocalizationManager.GetLocalizedString("unlock_1");
        for (var round = 0; round < 50; round++)
        {
            LocalizationManager.SetLanguage("de");
            using var start = new Barrier(2);
            var other = new Thread(() =>
            {
                start.SignalAndWait();
                LocalizationManager.GetLocalizedString("unlock_1");
            });
            other.Start();
            start.SignalAndWait();
            Thread.SpinWait(round * 200);
            LocalizationManager.SetLanguage("ko");
            other.Join();
            Assert.Equal(korean, LocalizationManager.GetLocalizedString("unlock_1"));
        }
    }

    [Theory]
    [InlineData("ja", "ja-JP")]
    [InlineData("zh", "zh-CN")]
    [InlineData("zh-Hans-SG", "zh-CN")]
    [InlineData("zh-Hant", "zh-TW")]
    [InlineData("zh-HK", "zh-TW")]
    [InlineData("pt-BR", "pt")]
    [InlineData("ko-KR", "ko")]
    public void The_first_start_uses_the_system_language(string system, string expected) =>
        Assert.Equal(expected, EngineLocalizationController.GetLocaleCode(CultureInfo.GetCultureInfo(system)));

    [Fact]
    public void Numbers_are_formatted_for_the_language()
    {
        Assert.True(LocalizationManager.SetLanguage("de"));
        Assert.EndsWith("+12,5\u00a0%", LocalizationManager.Format("character_upgrade_ability_damage_inc", 0.125f));
    }

    [Fact]
    public void Table_rows_have_localized_descriptions()
    {
        LocalizationManager.SetLanguage("en");
        Table.LoadFromJson(Path.Combine(GameContent.Root, "content", "tables"));
        Assert.Contains("1", Table.Stage.Values.First(static it => it is { stage_type: EStageType.normal, name: "" }).GetStageName_Localized());
        var trait = new TraitInfo { desc = "trait_critical_rate", trait_type = "critical_rate", trait_value_type = "rate", trait_amount = 500, trait_amount_level = 250 };
        Assert.Contains("10", trait.GetDescString(3));
        Assert.Equal((EStat.CritChance, EModifierType.Flat, 0.1f), trait.GetStatModifyData(3) is var data ? (data.stat, data.modifierType, MathF.Round(data.value, 5)) : default);
        var upgrade = new CharacterUpgradeInfo { ability = EUpgradeAbility.ability_damage_inc, amount = 1500 };
        Assert.Contains("15", upgrade.GetLocalized_Desc());
        Assert.All(Table.Trait.Values, static it => it.GetStatModifyData(1));
        Assert.All(Table.CharacterUpgrade.Values, static it => Assert.NotEqual("", it.GetLocalized_Desc()));
        // The description is the effect, not the flavor text.
        Assert.Equal(Table.SkillLevel[600011].Desc_Localized, Table.CharacterUpgrade.Values.First(static it => it.amount == 60101).GetLocalized_Desc());
    }
}
