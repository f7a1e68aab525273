/*
 * Checks what the lobby shows by itself after a battle or a scene load, and how it treats taps
 * that come too early. The tests queue state such as pending rewards, a level-up or
 * `HVT.Game.StageEndData`, then load the Outgame scene and run the headless game in small time
 * steps. That state has to be set before the load. The base constructor has already entered the
 * lobby once with nothing left to show, so windows seen later come from the test's own setup.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>Windows that open automatically when the player returns to the lobby.</summary>
public sealed class LobbyReturnTests : LobbyTestBase
{
    [Fact]
    public void Rewards_level_up_guide_and_calendars_open_in_order_before_unlock_animations_play()
    {
        Clock.Now += TimeSpan.FromDays(1);
        Player.PendingPopups.Rewards.Add(new ItemResultSetupData { Title = Canvas_ItemResult.ETitleText.Reward, Items = [new ItemData(Gold, 10)] });
        Player.PendingPopups.UnlockedFeatures.Add(EUnlockContent.challenge);
        // Puts the player one level above `LastShownLevel`, which makes the level-up window due.
        Player.OutgamePlayer.LevelUp(1);
        LoseBattle();
        // The feature count must still be 1 while each window is open: the unlock animation may
        // only use up its entry after the last window has closed.
        foreach (var next in (Type[])[typeof(Canvas_ItemResult), typeof(Canvas_LevelUp), typeof(Canvas_GameGuide), typeof(Canvas_AttendWelcome), typeof(Canvas_Attend)])
        {
            Assert.True(HeadlessHost.RunUntil(static () => UiManager.TopView is not null, timeout: 2));
            Assert.Equal((next, 1), (UiManager.TopView!.GetType(), Player.PendingPopups.UnlockedFeatures.Count));
            UiManager.Pop(UiManager.TopView, true);
            HeadlessHost.RunFor(0.1f);
        }
        HeadlessHost.RunFor(1);
        Assert.Empty(Player.PendingPopups.UnlockedFeatures);
    }

    [Fact]
    public void Windows_that_open_on_return_to_the_lobby_ignore_taps_at_first()
    {
        Player.OutgamePlayer.LevelUp(1);
        Scenes.Load(nameof(ESceneName.Outgame));
        Assert.True(HeadlessHost.RunUntil(static () => UiManager.TopView is Canvas_LevelUp));
        // Taps about every 0.05 s for 0.35 s. The window must survive all of these, while a single
        // tap 0.2 s later closes it.
        for (var endTime = Time.RealNow + 0.35f; Time.RealNow < endTime;)
            Tap(UiManager.Get<Canvas_LevelUp>().bg, wait: 0.05f);
        Assert.True(IsOpen<Canvas_LevelUp>());
        HeadlessHost.RunFor(0.2f);
        Tap(UiManager.Get<Canvas_LevelUp>().bg);
        Assert.False(IsOpen<Canvas_LevelUp>());
    }

    [Fact]
    public void Repeated_taps_on_the_exit_button_of_a_battle_dont_start_the_next_one()
    {
        HVT.Game.StageEndData = new StageEndDTO { lastPlayedStage = Table.Stage.Values.First(static row => row.stage_type == EStageType.survival) };
        var tickets = GetBalance(PlayerChallenge_Survival.enterCurrencyKey);
        Scenes.Load(nameof(ESceneName.Outgame));
        Assert.True(HeadlessHost.RunUntil(static () => IsOpen<Canvas_Challenge_Survival>()));
        for (var endTime = Time.RealNow + 0.35f; Time.RealNow < endTime;)
            Tap(UiManager.Get<Canvas_Challenge_Survival>().btn_battle, wait: 0.05f); // where the battle's exit button was
        // An unchanged ticket balance shows that none of the taps started a battle.
        Assert.Equal(tickets, GetBalance(PlayerChallenge_Survival.enterCurrencyKey));
    }

    /// <summary>
    /// Five pages are queued and two taps follow. Presses 0.2 s or 0.28 s apart count as one double
    /// tap, so 4 pages are left; 0.4 s apart they close one page each, so 3 are left.
    /// </summary>
    [Theory]
    [InlineData(0.2f, 0.1f, 4)]
    [InlineData(0.28f, 0.05f, 4)]
    [InlineData(0.4f, 0.05f, 3)]
    [InlineData(0.4f, 0.12f, 3)]
    public void A_double_tap_closes_a_single_page_and_slower_taps_close_one_each(float intervalSeconds, float tapSeconds, int pagesLeft)
    {
        for (var i = 0; i < 5; i++)
            Canvas_ItemResult.PresentNext(new ItemResultSetupData { Title = Canvas_ItemResult.ETitleText.Reward, Items = [new ItemData(Gold, 10)] });
        HeadlessHost.RunFor(1);
        for (var taps = 0; taps < 2; taps++)
        {
            Input.FeedPointer(Screen.Size / 2, true);
            HeadlessHost.RunFor(tapSeconds);
            Input.FeedPointer(Screen.Size / 2, false);
            // The interval runs from press to press, so the time the pointer was held is
            // subtracted. It must not be shorter than `tapSeconds`.
            HeadlessHost.RunFor(intervalSeconds - tapSeconds);
        }
        HeadlessHost.RunFor(1);
        // Adds the page on screen to those still queued, for example 3 waiting + 1 open = 4.
        Assert.Equal(pagesLeft, Player.PendingPopups.Rewards.Count + (IsOpen<Canvas_ItemResult>() ? 1 : 0));
    }

    [Fact]
    public void Each_lost_battle_opens_the_next_page_of_the_guide_until_all_were_shown()
    {
        var guide = UiManager.Get<Canvas_GameGuide>();
        for (var page = 0; page < guide.buttons.Length; page++)
        {
            LoseBattle();
            guide = GetOpenView<Canvas_GameGuide>();
            HeadlessHost.RunFor(12); // the page doesn't change by itself
            Assert.Equal(guide.usm.usm.states[page].StateName, guide.usm.CurrentStateName);
            UiManager.Pop(guide, true);
            HeadlessHost.RunFor(1);
        }
        // One more defeat than there are pages must open nothing.
        LoseBattle();
        Assert.Null(UiManager.TopView);
    }

    private static void LoseBattle()
    {
        HVT.Game.StageEndData = new StageEndDTO { lastPlayedStage = Table.Stage[StageInfo.FirstStageKey] };
        EnterLobby();
    }
}
