using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.BattleUi;

public sealed class ResultTests : Screened
{
    private UI_IngameEnd End(bool win)
    {
        Run.EndGameAfterTime(win, 0).Forget();
        Assert.True(HeadlessHost.RunUntil(() => win ? IsOpen<Canvas_IngameEnd_Success>() : IsOpen<Canvas_IngameEnd_Fail>(), 5));
        return win ? UiManager.Get<Canvas_IngameEnd_Success>().ingameEnd : UiManager.Get<Canvas_IngameEnd_Fail>().ingameEnd;
    }

    [Fact]
    public void A_victory_counts_up_what_was_won_and_then_lets_the_player_go()
    {
        Run.AddReward_Gold(960);
        Run.AddReward_Item(Table.Item_Ingame.Values.First(static it => it.item_type == EIngameItemType.gem).key_number, 20, true);
        Run.AddReward_ResearchPoint(70);
        var end = End(win: true);
        HeadlessHost.Run(2);
        end.ExitGame();
        Assert.Equal(0, Time.Scale);

        Assert.True(HeadlessHost.RunUntil(() => end.btnExit.Object.Active, 10));
        HeadlessHost.Run(0.6f);
        Assert.Equal((960, "Lv." + Player.OutgamePlayer.Level), (end.textGold.Value, end.textLevel.Value));
        Assert.Equal([100002, 100041], end.rewardSlots.Items.Select(static it => it.Item.key));
        Assert.False(end.obj_empty.Active);

        UiServices.ShowSlotItemDesc = OutgameManager.ShowSlotItemDesc;
        Tap(end.rewardSlots[0]);
        Assert.Equal(Table.Currency[100002].Desc_Localized, UiManager.SceneRoot.popup.GetInChildren<ItemToolTip>()?.text_desc.Value);

        Tap(end.btnExit);
        HeadlessHost.Run(1);
        Assert.Equal(("Outgame", 1), (Scenes.Current, Time.Scale));
    }

    [Fact]
    public void Who_wins_gold_alone_is_not_told_that_the_prize_is_missing()
    {
        Run.AddReward_Gold(960);
        var end = End(win: true);
        Assert.True(HeadlessHost.RunUntil(() => end.btnExit.Object.Active, 10));
        Assert.Equal((0, false), (end.rewardSlots.Count, end.obj_empty.Active));
    }

    [Fact]
    public void A_fight_that_is_over_can_not_be_paused()
    {
        Run.EndGame(win: true, endByUser: false);
        UiManager.Get<Canvas_IngameMain>().OnClick_Puase();
        Assert.False(IsOpen<Canvas_Pause>());
        HeadlessHost.Run(1);
        Assert.True(IsOpen<Canvas_IngameEnd_Success>());
    }

    [Fact]
    public void Who_gives_up_when_the_fight_is_already_won_has_won()
    {
        Run.EndGameAfterTime(true, 2).Forget();
        var pause = UiManager.Add<Canvas_Pause>();
        pause.OnClick_Home();
        HeadlessHost.Run(0.5f);
        Tap(Scenes.Find<Popup_Common>()!.buttonOk);
        Assert.True(HeadlessHost.RunUntil(IsOpen<Canvas_IngameEnd_Success>, 5));
        Assert.False(pause.IsActive);
    }

    [Fact]
    public void Nothing_can_be_tapped_until_the_end_is_stored()
    {
        ServerManager.Server = new FaultyServer(ServerManager.Server) { Delay = 90 };
        var pause = UiManager.Add<Canvas_Pause>();
        pause.OnClick_Home();
        HeadlessHost.Run(0.5f);
        Tap(Scenes.Find<Popup_Common>()!.buttonOk);
        HeadlessHost.Run(0.5f);
        Assert.Empty(Finger.Reachable());
        Assert.False(pause.Object.Active);
        HeadlessHost.Run(2);
        var cover = UiManager.Get<Canvas_Loading>();
        Assert.True(cover.obj_dim.Active);
        Assert.True(HeadlessHost.RunUntil(IsOpen<Canvas_IngameEnd_Fail>, 5));
        Assert.False(cover.IsActive);
    }

    [Theory]
    [InlineData(3)] // several level-ups
    [InlineData(int.MaxValue)] // the maximum level, which has no next one
    public void The_level_bar_comes_to_rest(int levels)
    {
        var last = Math.Min(levels, Table.Const.max_outgame_user_level);
        var end = End(win: false);
        Assert.True(HeadlessHost.RunUntil(() => end.btnExit.Object.Active, 10));

        end.PlayAnim(Math.Max(1, last - 2), 0, last, 1_000_000);
        Assert.True(HeadlessHost.RunUntil(() => !end.btnExit.Object.Active, 1));
        Assert.True(HeadlessHost.RunUntil(() => end.btnExit.Object.Active, 10));
        Assert.Equal(("Lv." + last, last < levels), (end.textLevel.Value, end.textExp.Value.Length == 0));
        Assert.True(end.obj_empty.Active);
    }
}
