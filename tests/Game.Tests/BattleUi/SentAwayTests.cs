using System.Numerics;
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.BattleUi;

/// <summary>
/// Maintenance, an expired session or a failed save can return the player to the title at any time, whatever window is open.
/// </summary>
public sealed class SentAwayTests : Screened
{
    public SentAwayTests()
    {
        WholeGame.Assemble();
        AdsManager.DestroyInstance(); // the instance of a headless battle shows no ads
        GameManager.Instance.IsFirstLogin.Value = false;
        HeadlessHost.Run(1.1f); // no window opens in the first second of a battle
    }

    [Theory]
    [InlineData("nothing")]
    [InlineData("a question")]
    [InlineData("cards")]
    [InlineData("a chest")]
    [InlineData("the fire")]
    [InlineData("an advert")]
    public void The_title_answers_and_the_fight_goes_on_where_it_was(string window)
    {
        Hero.SetPosition(Hero.Position + Vector2.One);
        Run.AddReward_Gold(70);
        Open(window);
        HeadlessHost.Run(0.5f);
        var before = State();
        GameManager.Instance.Restart();

        Assert.True(HeadlessHost.RunUntil(static () => Scenes.Find<Canvas_Title>() is { btnReplayIntro.Object.Active: true }, 10));
        Finger.Press(Key.Return, 0);
        Assert.True(HeadlessHost.RunUntil(static () => Scenes.Current == nameof(ESceneName.Outgame) && Scenes.Find<Popup_Common>() is not null, 10));
        HeadlessHost.Run(0.5f);
        Tap(Scenes.Find<Popup_Common>()!.buttonOk);
        Assert.True(HeadlessHost.RunUntil(static () => IngameManager.GetInstanceOrNull() is { Initialized: true }, 10));
        Assert.Equal((before, 1), (State(), Time.Scale));
    }

    [Fact]
    public void A_run_whose_player_has_left_does_not_come_back()
    {
        IngamePlayer.Data.RemoveData();
        GameManager.Instance.Restart();
        Assert.False(AppUtil.ExistBinaryFile(IngameData.FileName));
    }

    private (Vector2 Place, bool IsDead, long Gold, int Cards, bool HasChest) State() =>
        (Hero.Position, Hero.IsDead, Run.Stage.RewardGold, Run.Skill.Point, Run.Skill.HasSkillBoxKey);

    private void Open(string window)
    {
        switch (window)
        {
            case "a question":
                UiManager.Add<Canvas_Pause>().OnClick_Home();
                break;
            case "cards":
                Run.Skill.AddPoint(1);
                break;
            case "a chest":
                Run.Skill.AddSkillBox(3);
                break;
            case "the fire":
            case "an advert":
                Hero.TakeDamage(Hero.Hp);
                HeadlessHost.Run(1.5f);
                if (window == "an advert")
                    UiManager.Get<Canvas_Revive>().OnClick_Ad();
                break;
        }
    }
}
