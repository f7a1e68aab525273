using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>All daily attempts, missions and offers are used up, and a screen is open at midnight.</summary>
public sealed class MidnightTests : InLobby
{
    public MidnightTests()
    {
        HeadlessHost.Run(1.1f); // runs the first daily reset
        Player.Stage.HandleNormalGameEnd(41012, win: true, EBossType.FinalBoss);
        Give(Energy, 1000);
        foreach (var row in Player.DailyMission.GetMissionInfos(EMissionPlace.daily))
        {
            QuestProgress.Add((EQuestConditionType)row.mission_type, 10);
            Finish(Player.DailyMission.SendRequest_TryCompleteMission(row));
        }
        UseUp(Player.Challenge_BossRaid.SendRequest_Play);
        UseUp(Player.Challenge_Survival.SendRequest_Play);
        foreach (var cave in Player.EventDungeon.GetAllCaches())
            UseUp(cave.SendRequest_Play);
        foreach (var product in Player.Shop.GetAllProducts().Where(static it => it.Info is { refresh_type: ERefreshType.Daily, pay_type: not EPayType.IAP }))
            while (product.GetLeftBuyCount() > 0)
            {
                if (product.GetCost() is { } price)
                    Give(price.key, price.amount);
                Finish(product.SendRequest_TryPurchase());
            }
    }

    private void UseUp(Func<Task<bool>> play)
    {
        for (var played = true; played;)
            played = Finish(play());
    }

    [Theory]
    [InlineData("hunt")]
    [InlineData("vigil")]
    [InlineData("caves")]
    [InlineData("moon shop")]
    [InlineData("spark")]
    [InlineData("tasks")]
    [InlineData("swift patrol")]
    [InlineData("research")]
    [InlineData("bag")]
    public void An_open_screen_shows_the_new_day_as_one_that_opens_then(string name)
    {
        var open = (Action)EveryButtonTests.Screens.Single(it => (string)it[0] == name)[1];
        open();
        HeadlessHost.Run(1);
        var yesterday = Seen();
        Clock.Now += TimeSpan.FromDays(1);
        HeadlessHost.Run(2.2f);
        var today = Seen();
        SignCalendars();
        EnterLobby();
        open();
        HeadlessHost.Run(2.2f);
        Assert.Empty(Seen().Except(today).Concat(today.Except(Seen())));
        Assert.NotEqual(yesterday, today);
    }

    [Fact]
    public void Who_comes_home_hears_what_the_patrol_has_found()
    {
        Finish(Player.Patrol.Request_ReceivePatrol());
        Assert.False(AlertManager.GetAlert(eAlertType.PatrolNormal));
        Clock.Now += TimeSpan.FromHours(1);
        EnterLobby();
        Assert.True(AlertManager.GetAlert(eAlertType.PatrolNormal));
    }

    private static List<string> Seen() =>
        [.. UiManager.TopView!.Object.GetAllInChildren<UiRect>().Where(static it => it.Object.Active).Select(static it => $"{it.Object.GetFullPath()} {it.Object.Get<Text>()?.Value} {it.Object.Get<Image>()?.Sprite?.Name}")];
}
