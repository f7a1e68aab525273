/*
 * Compares a screen that stays open while the date changes with the same screen opened afresh on
 * the new day. The constructor first uses up what a day offers, so that the daily reset has
 * something visible to restore. The theory then takes text snapshots before midnight, after it and
 * after reopening. A separate test covers the patrol's notification dot.
 */
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>All daily attempts, missions and offers are used up, and a screen is open at midnight.</summary>
public sealed class MidnightTests : LobbyTestBase
{
    public MidnightTests()
    {
        HeadlessHost.RunFor(1.1f); // runs the first daily reset
        Player.Stage.HandleNormalGameEnd(41012, win: true, EBossType.FinalBoss);
        AddCurrency(Energy, 1000);
        foreach (var row in Player.DailyMission.GetMissionInfos(EMissionPlace.daily))
        {
            QuestProgress.Add((EQuestConditionType)row.mission_type, 10);
            Finish(Player.DailyMission.SendRequest_TryCompleteMission(row));
        }
        UseAllAttempts(Player.Challenge_BossRaid.SendRequest_Play);
        UseAllAttempts(Player.Challenge_Survival.SendRequest_Play);
        foreach (var dungeon in Player.EventDungeon.GetAllCaches())
            UseAllAttempts(dungeon.SendRequest_Play);
        foreach (var product in Player.Shop.GetAllProducts().Where(static it => it.Info is { refresh_type: ERefreshType.Daily, pay_type: not EPayType.IAP }))
            while (product.GetLeftBuyCount() > 0)
            {
                // Grants the exact price just before each purchase, so the balance can't end the
                // loop early. Products without a cost skip this.
                if (product.GetCost() is { } price)
                    AddCurrency(price.key, price.amount);
                Finish(product.SendRequest_TryPurchase());
            }
    }

    /// <summary>
    /// Plays until a request returns false. A request that never refuses would keep this loop
    /// running.
    /// </summary>
    private void UseAllAttempts(Func<Task<bool>> play)
    {
        for (var played = true; played;)
            played = Finish(play());
    }

    [Theory]
    [InlineData("boss raid")]
    [InlineData("survival")]
    [InlineData("dungeons")]
    [InlineData("raid shop")]
    [InlineData("energy")]
    [InlineData("daily missions")]
    [InlineData("patrol boost")]
    [InlineData("research")]
    [InlineData("bag")]
    public void A_screen_open_at_midnight_looks_like_one_opened_afterwards(string name)
    {
        // `Single` throws if the name is missing from the shared screen list or occurs twice.
        var open = (Action)EveryButtonTests.Screens.Single(it => (string)it[0] == name)[1];
        open();
        HeadlessHost.RunFor(1);
        var yesterday = DescribeScreen();
        Clock.Now += TimeSpan.FromDays(1);
        HeadlessHost.RunFor(2.2f);
        var today = DescribeScreen();
        // The new day makes calendar rewards due again. Unclaimed, they would open on the lobby
        // load and cover the screen under test.
        ClaimCalendarRewards();
        EnterLobby();
        open();
        HeadlessHost.RunFor(2.2f);
        // Compares in both directions, so missing and additional elements both fail. `Except`
        // works on sets: order and duplicates don't matter.
        Assert.Empty(DescribeScreen().Except(today).Concat(today.Except(DescribeScreen())));
        // Guards against an empty success: the date change must have altered the screen at all.
        Assert.NotEqual(yesterday, today);
    }

    [Fact]
    public void Returning_to_the_lobby_updates_the_notification_dot_of_the_patrol()
    {
        Finish(Player.Patrol.Request_ReceivePatrol());
        Assert.False(AlertManager.GetAlert(eAlertType.PatrolNormal));
        Clock.Now += TimeSpan.FromHours(1);
        EnterLobby();
        Assert.True(AlertManager.GetAlert(eAlertType.PatrolNormal));
    }

    /// <summary>
    /// Gives one line per active element with its path, text and sprite name; absent parts stay
    /// blank. A view must be open.
    /// </summary>
    private static List<string> DescribeScreen() =>
        [.. UiManager.TopView!.Object.GetAllInChildren<UiRect>().Where(static it => it.Object.Active).Select(static it => $"{it.Object.GetFullPath()} {it.Object.Get<Text>()?.Value} {it.Object.Get<Image>()?.Sprite?.Name}")];
}
