using System.Numerics;
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.BattleUi;

/// <summary>
/// Maintenance, an expired session or a failed save can return the player to the title at any time, whatever window is open.
/// </summary>
public sealed class ReturnToTitleTests : BattleUiTestBase
{
    public ReturnToTitleTests()
    {
        CompositionRoot.Install();
        AdsManager.DestroyInstance(); // the instance of a headless battle shows no ads
        GameManager.Instance.IsFirstLogin.Value = false;
        HeadlessHost.RunFor(1.1f); // no window opens in the first second of a battle
    }

    [Theory]
    [InlineData("nothing")]
    [InlineData("a question")]
    [InlineData("skill cards")]
    [InlineData("a chest")]
    [InlineData("the revive screen")]
    [InlineData("a video ad")]
    public void After_returning_to_the_title_the_battle_can_be_resumed(string window)
    {
        Hero.SetPosition(Hero.Position + Vector2.One);
        Game.AddReward_Gold(70);
        Open(window);
        HeadlessHost.RunFor(0.5f);
        var before = GetState();
        GameManager.Instance.Restart();

        Assert.True(HeadlessHost.RunUntil(static () => Scenes.Find<Canvas_Title>() is { btnReplayIntro.Object.Active: true }, 10));
        TestInput.PressKey(Key.Return, 0);
        Assert.True(HeadlessHost.RunUntil(static () => Scenes.Current == nameof(ESceneName.Outgame) && Scenes.Find<Popup_Common>() is not null, 10));
        HeadlessHost.RunFor(0.5f);
        Tap(Scenes.Find<Popup_Common>()!.buttonOk);
        Assert.True(HeadlessHost.RunUntil(static () => IngameManager.GetInstanceOrNull() is { Initialized: true }, 10));
        Assert.Equal((before, 1), (GetState(), Time.Scale));
    }

    [Fact]
    public void An_abandoned_battle_isnt_saved_again()
    {
        IngamePlayer.Data.RemoveData();
        GameManager.Instance.Restart();
        Assert.False(AppUtil.ExistBinaryFile(IngameData.FileName));
    }

    private (Vector2 Place, bool IsDead, long Gold, int Cards, bool HasChest) GetState() =>
        (Hero.Position, Hero.IsDead, Game.Stage.RewardGold, Game.Skill.Point, Game.Skill.HasSkillBoxKey);

    private void Open(string window)
    {
        switch (window)
        {
            case "a question":
                UiManager.Add<Canvas_Pause>().OnClick_Home();
                break;
            case "skill cards":
                Game.Skill.AddPoint(1);
                break;
            case "a chest":
                Game.Skill.AddSkillBox(3);
                break;
            case "the revive screen":
            case "a video ad":
                Hero.TakeDamage(Hero.Hp);
                HeadlessHost.RunFor(1.5f);
                if (window == "a video ad")
                    UiManager.Get<Canvas_Revive>().OnClick_Ad();
                break;
        }
    }
}
