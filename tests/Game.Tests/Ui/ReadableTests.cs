using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Ui;

/// <summary>Long translations are shrunk to fit, but must stay readable.</summary>
public sealed class ReadableTests : UiTestBase
{
    private const float Smallest = 19; // pixels of the 720 x 1280 screen

    private readonly PlayerFolder _folder = new();
    private readonly string _before = LocalizationManager.GetCurrentLanguageCode();

    public ReadableTests() => HeadlessHost.Finish(Table.LoadAsync());

    public override void Dispose()
    {
        LocalizationManager.SetLanguage(_before);
        _folder.Dispose();
        base.Dispose();
        Table.LoadPlain(static _ => null);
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
    public void Every_skill_can_be_read_on_its_card_from_a_chest_and_in_the_pause(string language)
    {
        LocalizationManager.SetLanguage(language);
        var root = UiManager.SceneRoot.safeArea;
        var card = Template.Create("UI/Ingame/TreasureBox/Learnt", root).GetInChildren<SkillCard>(true)!;
        var carried = Template.Create("Kit/Pause_SkillSlot", root).Get<Pause_SkillSlot>()!;
        HeadlessHost.Frames(2);

        var tiny = new SortedSet<string>();
        foreach (var skill in Table.Skill.Values.Where(static it => it.skill_type is ESkillCategory.attack or ESkillCategory.buff))
            for (var level = 1; level <= (skill.level5 > 0 ? 5 : 1); level++)
            {
                card.Show(skill, level);
                carried.textName.Value = skill.Name_Localized;
                foreach (var text in new[] { card.textName, card.textDesc, carried.textName })
                    if (text.Shown.FittedSize < Smallest)
                        tiny.Add($"{text.Shown.FittedSize:0.0}: {text.Value}");
            }
        Assert.True(tiny.Count == 0, string.Join('\n', tiny));
    }
}
