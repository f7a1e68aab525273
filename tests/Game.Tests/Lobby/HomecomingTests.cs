/*
 * Checks which windows open by themselves on entering the lobby, in what order, and how taps close
 * them. Rewards and unlocks are queued in Player.News before the lobby is entered, and the windows
 * then appear one after another as the previous one is closed. Lose stands for coming back from a
 * fight, which also brings up the guide.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>Windows that open automatically when the player returns to the lobby.</summary>
public sealed class HomecomingTests : InLobby
{
    [Fact]
    public void Goods_come_first_then_the_level_then_advice_and_calendars_and_locks_spring_open_at_last()
    {
        Clock.Now += TimeSpan.FromDays(1);
        Player.News.Goods.Add(new ItemResultSetupData { Title = Canvas_ItemResult.ETitleText.Reward, Items = [new ItemData(Gold, 10)] });
        // Queued before the level-up, yet it must be handled last: the order comes from the lobby
        // and not from the order of these calls.
        Player.News.Locks.Add(EUnlockContent.challenge);
        Player.OutgamePlayer.LevelUp(1);
        Lose();
        foreach (var next in (Type[])[typeof(Canvas_ItemResult), typeof(Canvas_LevelUp), typeof(Canvas_GameGuide), typeof(Canvas_AttendWelcome), typeof(Canvas_Attend)])
        {
            Assert.True(HeadlessHost.RunUntil(static () => UiManager.TopView is not null, atMost: 2));
            // The count stays at 1 through all five windows, so the unlock must wait until the
            // last one is closed.
            Assert.Equal((next, 1), (UiManager.TopView!.GetType(), Player.News.Locks.Count));
            UiManager.Pop(UiManager.TopView, true);
            HeadlessHost.Run(0.1f);
        }
        HeadlessHost.Run(1);
        Assert.Empty(Player.News.Locks);
    }

    [Fact]
    public void Who_still_taps_when_he_comes_home_closes_nothing_unseen()
    {
        Player.OutgamePlayer.LevelUp(1);
        Scenes.Load(nameof(ESceneName.Outgame));
        Assert.True(HeadlessHost.RunUntil(static () => UiManager.TopView is Canvas_LevelUp));
        // Taps for 0.35 seconds of real time, as a player might who was still tapping when the
        // lobby appeared. These taps must be ignored; after another 0.2 seconds a tap closes the
        // window.
        for (var early = Time.RealNow + 0.35f; Time.RealNow < early;)
            Tap(UiManager.Get<Canvas_LevelUp>().bg, wait: 0.05f);
        Assert.True(IsOpen<Canvas_LevelUp>());
        HeadlessHost.Run(0.2f);
        Tap(UiManager.Get<Canvas_LevelUp>().bg);
        Assert.False(IsOpen<Canvas_LevelUp>());
    }

    /// <summary>Seconds from one tap to the next, the duration of a tap, and the number of pages left.</summary>
    [Theory]
    [InlineData(0.2f, 0.1f, 4)]
    [InlineData(0.28f, 0.05f, 4)]
    [InlineData(0.4f, 0.05f, 3)]
    [InlineData(0.4f, 0.12f, 3)]
    public void A_double_tap_skips_no_page_and_steady_taps_all_count(float every, float rest, int left)
    {
        for (var i = 0; i < 5; i++)
            Canvas_ItemResult.PresentNext(new ItemResultSetupData { Title = Canvas_ItemResult.ETitleText.Reward, Items = [new ItemData(Gold, 10)] });
        HeadlessHost.Run(1);
        for (var taps = 0; taps < 2; taps++)
        {
            // The pointer is held down for the second argument, and the remainder up to the first
            // is the pause, so presses start exactly that far apart.
            Input.FeedPointer(Screen.Size / 2, true);
            HeadlessHost.Run(rest);
            Input.FeedPointer(Screen.Size / 2, false);
            HeadlessHost.Run(every - rest);
        }
        HeadlessHost.Run(1);
        // Counts the waiting pages plus the open one. Of five pages, two taps 0.4 seconds apart
        // close two and leave 3, while taps 0.2 or 0.28 seconds apart count as one and leave 4.
        Assert.Equal(left, Player.News.Goods.Count + (IsOpen<Canvas_ItemResult>() ? 1 : 0));
    }

    [Fact]
    public void Each_lost_fight_opens_the_next_page_of_the_guide_and_after_the_last_none()
    {
        var guide = UiManager.Get<Canvas_GameGuide>();
        // The guide has one button per page, so the button count is also the number of lost fights
        // that still show something.
        for (var page = 0; page < guide.buttons.Length; page++)
        {
            Lose();
            guide = Open<Canvas_GameGuide>();
            HeadlessHost.Run(12); // the page doesn't change by itself
            Assert.Equal(guide.usm.usm.states[page].StateName, guide.usm.CurrentStateName);
            UiManager.Pop(guide, true);
            HeadlessHost.Run(1);
        }
        Lose();
        Assert.Null(UiManager.TopView);
    }

    private static void Lose()
    {
        // The stage result has to be set before the lobby is entered, as that is when the lobby
        // decides what to open.
        HVT.Game.StageEndData = new StageEndDTO { lastPlayedStage = Table.Stage[StageInfo.FirstBeacon] };
        EnterLobby();
    }
}
