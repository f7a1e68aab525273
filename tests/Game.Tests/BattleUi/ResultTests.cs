using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.BattleUi;

public sealed class ResultTests : BattleUiTestBase
{
    private UI_IngameEnd EndBattle(bool win)
    {
        Game.EndGameAfterTime(win, 0).Forget();
        Assert.True(HeadlessHost.RunUntil(() => win ? IsOpen<Canvas_IngameEnd_Success>() : IsOpen<Canvas_IngameEnd_Fail>(), 5));
        return win ? UiManager.Get<Canvas_IngameEnd_Success>().ingameEnd : UiManager.Get<Canvas_IngameEnd_Fail>().ingameEnd;
    }

    [Fact]
    public void The_victory_screen_counts_up_the_rewards_before_it_can_be_closed()
    {
        Game.AddReward_Gold(960);
        Game.AddReward_Item(Table.Item_Ingame.Values.First(static it => it.item_type == EIngameItemType.gem).key_number, 20, true);
        Game.AddReward_ResearchPoint(70);
        var end = EndBattle(win: true);
        HeadlessHost.RunFor(2);
        end.ExitGame();
        Assert.Equal(0, Time.Scale);

        Assert.True(HeadlessHost.RunUntil(() => end.btnExit.Object.Active, 10));
        HeadlessHost.RunFor(0.6f);
        Assert.Equal((960, "Lv." + Player.OutgamePlayer.Level), (end.textGold.Value, end.textLevel.Value));
        Assert.Equal([100002, 100041], end.rewardSlots.Items.Select(static it => it.Item.key));
        Assert.False(end.obj_empty.Active);

        UiServices.ShowSlotItemDesc = OutgameManager.ShowSlotItemDesc;
        Tap(end.rewardSlots[0]);
        Assert.Equal(Table.Currency[100002].Desc_Localized, UiManager.SceneRoot.popup.GetInChildren<ItemToolTip>()?.text_desc.Value);

        Tap(end.btnExit);
        HeadlessHost.RunFor(1);
        Assert.Equal(("Outgame", 1), (Scenes.Current, Time.Scale));
    }

    [Fact]
    public void A_victory_with_only_gold_doesnt_say_that_there_is_no_reward()
    {
        Game.AddReward_Gold(960);
        var end = EndBattle(win: true);
        Assert.True(HeadlessHost.RunUntil(() => end.btnExit.Object.Active, 10));
        Assert.Equal((0, false), (end.rewardSlots.Count, end.obj_empty.Active));
    }

    [Fact]
    public void A_finished_battle_cant_be_paused()
    {
        Game.EndGame(win: true, endByUser: false);
        UiManager.Get<Canvas_IngameMain>().OnClick_Puase();
        Assert.False(IsOpen<Canvas_Pause>());
        HeadlessHost.RunFor(1);
        Assert.True(IsOpen<Canvas_IngameEnd_Success>());
    }

    [Fact]
    public void Giving_up_after_the_battle_was_won_counts_as_a_victory()
    {
        Game.EndGameAfterTime(true, 2).Forget();
        var pause = UiManager.Add<Canvas_Pause>();
        pause.OnClick_Home();
        HeadlessHost.RunFor(0.5f);
        Tap(Scenes.Find<Popup_Common>()!.buttonOk);
        Assert.True(HeadlessHost.RunUntil(IsOpen<Canvas_IngameEnd_Success>, 5));
        Assert.False(pause.IsActive);
    }

    [Fact]
    public void Input_is_blocked_until_the_battle_result_is_saved()
    {
        ServerManager.Server = new FaultyServer(ServerManager.Server) { LatencyFrames = 90 };
        var pause = UiManager.Add<Canvas_Pause>();
        pause.OnClick_Home();
        HeadlessHost.RunFor(0.5f);
        Tap(Scenes.Find<Popup_Common>()!.buttonOk);
        HeadlessHost.RunFor(0.5f);
        Assert.Empty(TestInput.FindTappableButtons());
        Assert.False(pause.Object.Active);
        HeadlessHost.RunFor(2);
        var loadingScreen = UiManager.Get<Canvas_Loading>();
        Assert.True(loadingScreen.obj_dim.Active);
        Assert.True(HeadlessHost.RunUntil(IsOpen<Canvas_IngameEnd_Fail>, 5));
        Assert.False(loadingScreen.IsActive);
    }

    [Theory]
    [InlineData(3)] // several level-ups
    [InlineData(int.MaxValue)] // the maximum level, which has no next one
    public void The_level_bar_animation_ends_at_the_right_level(int levels)
    {
        var last = Math.Min(levels, Table.Const.max_outgame_user_level);
        var end = EndBattle(win: false);
        Assert.True(HeadlessHost.RunUntil(() => end.btnExit.Object.Active, 10));

        end.PlayAnim(Math.Max(1, last - 2), 0, last, 1_000_000);
        Assert.True(HeadlessHost.RunUntil(() => !end.btnExit.Object.Active, 1));
        Assert.True(HeadlessHost.RunUntil(() => end.btnExit.Object.Active, 10));
        Assert.Equal(("Lv." + last, last < levels), (end.textLevel.Value, end.textExp.Value.Length == 0));
        Assert.True(end.obj_empty.Active);
    }
}
