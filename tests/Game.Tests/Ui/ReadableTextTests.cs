using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Ui;

/// <summary>Long translations are shrunk to fit, but must stay readable.</summary>
public sealed class ReadableTextTests : UiTestBase
{
    private const float MinFontSize = 19; // pixels of the 720 x 1280 screen

    private readonly TemporaryPlayerFolder _folder = new();
    private readonly string _originalLanguage = LocalizationManager.GetCurrentLanguageCode();

    public ReadableTextTests() => HeadlessHost.RunUntilCompleted(Table.LoadAsync());

    public override void Dispose()
    {
        LocalizationManager.SetLanguage(_originalLanguage);
        _folder.Dispose();
        base.Dispose();
        Table.LoadFromJson(static _ => null);
    }

    /// <summary>Only languages that the game's own font covers: system fonts differ between machines.</summary>
    [Theory]
    [InlineData("en")]
    [InlineData("de")]
    [InlineData("fr")]
    [InlineData("es")]
    [InlineData("pt")]
    [InlineData("it")]
    [InlineData("ru")]
    [InlineData("vi")]
    [InlineData("id")]
    [InlineData("ms")]
    public void Skill_texts_are_readable_on_cards_and_in_the_pause_menu(string language)
    {
        LocalizationManager.SetLanguage(language);
        var root = UiManager.SceneRoot.safeArea;
        var card = Template.Create("UI/Ingame/TreasureBox/Learnt", root).GetInChildren<SkillCard>(true)!;
        var pauseSlot = Template.Create("Kit/Pause_SkillSlot", root).Get<Pause_SkillSlot>()!;
        HeadlessHost.RunFrames(2);

        var tooSmallTexts = new SortedSet<string>();
        foreach (var skill in Table.Skill.Values.Where(static it => it.skill_type is ESkillCategory.attack or ESkillCategory.buff))
            for (var level = 1; level <= (skill.level5 > 0 ? 5 : 1); level++)
            {
                card.Show(skill, level);
                pauseSlot.textName.Value = skill.Name_Localized;
                foreach (var text in new[] { card.textName, card.textDesc, pauseSlot.textName })
                    if (text.CurrentLayout.FittedFontSize < MinFontSize)
                        tooSmallTexts.Add($"{text.CurrentLayout.FittedFontSize:0.0}: {text.Value}");
            }
        Assert.True(tooSmallTexts.Count == 0, string.Join('\n', tooSmallTexts));
    }
}
