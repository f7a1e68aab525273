using Emberwatch.Engine;
using Qels.Common.Proto.Api;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>Starts each challenge from its screen, plays the battle and checks the rewards back in the lobby.</summary>
public sealed class ChallengeTests : LobbyTestBase
{
    private const int RaidTicket = 100031, SurvivalTicket = 100032;

    public ChallengeTests()
    {
        IngameScene.Register();
        IngameUiController.Register();
    }

    [Fact]
    public void A_survival_battle_costs_a_ticket_gives_the_displayed_rewards_and_unlocks_the_next_step()
    {
        var screen = OpenView<Canvas_Challenge_Survival>();
        var stepInfo = Table.Survival.Values.First(static row => row.step == 1);
        var (tickets, gold, gems) = (GetBalance(SurvivalTicket), GetBalance(Gold), GetBalance(Gem));
        Tap(screen.btn_battle, wait: 0);
        Tap(screen.btn_battle, wait: 0); // a second tap must not pay again
        FinishBattle();

        Assert.Equal((tickets - 1, 1), (GetBalance(SurvivalTicket), Player.Challenge_Survival.CompletedStep));
        Assert.InRange(GetBalance(Gold) - gold, long.Parse(stepInfo.reward_amount[0]), long.MaxValue);
        Assert.InRange(GetBalance(Gem) - gems, long.Parse(stepInfo.reward_amount[1]), long.MaxValue);
        Assert.True(IsOpen<Canvas_Challenge_Survival>());
        screen = UiManager.Get<Canvas_Challenge_Survival>();
        Assert.Equal(("Night 2", $"{tickets - 1}/3"), (screen.text_currentStep.Value, screen.text_leftTryCount.Value));
        // The back button leads to the challenge tab.
        Assert.Equal(Canvas_Bottom.EBottomTab.Challenge, UiManager.Get<Canvas_Bottom>().CurSlot!.TabType);
    }

    [Fact]
    public void A_dungeon_costs_energy_and_one_of_its_daily_attempts()
    {
        var screen = OpenView<Canvas_DailyEventDungeon>();
        var (energy, dungeon) = (GetBalance(Energy), Player.EventDungeon.GetAllCaches().First(static it => it.Info.stage_type == EStageType.daily && it.IsTargetDay()));
        var (tries, index) = (dungeon.LeftCount, Player.EventDungeon.GetAllCaches().FindAll(static it => it.Info.stage_type == EStageType.daily).IndexOf(dungeon));
        screen.dungeonSlots[index].button_playEnergy.Press();
        screen.dailySlot.button_playEnergy.Press(); // ignored: the other dungeon is already starting
        FinishBattle();

        Assert.Equal((energy - dungeon.Info.cost_energy, tries - 1), (GetBalance(Energy), dungeon.LeftCount));
        Assert.True(IsOpen<Canvas_DailyEventDungeon>());
        Assert.StartsWith($"{tries - 1}", UiManager.Get<Canvas_DailyEventDungeon>().dungeonSlots[index].text_remain.Value);
    }

    [Fact]
    public void A_boss_raid_counts_for_the_play_rewards_and_the_ranking()
    {
        OpenView<Canvas_Challenge_BossRaid>();
        var (tickets, season) = (GetBalance(RaidTicket), Player.Challenge_BossRaid.CurrentSeasonCache!);
        Tap(UiManager.Get<Canvas_Challenge_BossRaid>().btn_Battle, wait: 0);
        var displayedScore = FinishBattle(hasWeakHero: true);

        Assert.Equal((tickets - 1, 1), (GetBalance(RaidTicket), season.PlayedCount));
        Assert.True(IsOpen<Canvas_Challenge_BossRaid>());
        HeadlessHost.RunFor(1);
        var screen = UiManager.Get<Canvas_Challenge_BossRaid>();
        Assert.InRange(displayedScore, 1, long.MaxValue);
        Assert.Equal(displayedScore, Player.Challenge_BossRaid.myRank!.rankValue);
        Assert.DoesNotContain("-", screen.text_bossDamage.Value);
        Assert.Equal(Challenge_BossRaid_RewardSlot.EState.CanReceive, screen.rewardSlot_left.CurrentState);
        var (reward, before) = (screen.rewardSlot_left.PlayRewardInfo.GetRewards()[0], GetBalance(screen.rewardSlot_left.PlayRewardInfo.GetRewards()[0].key));
        screen.rewardSlot_left.btn_Click.Press();
        screen.rewardSlot_left.btn_Click.Press();
        HeadlessHost.RunFor(1);
        Assert.Equal((before + reward.amount, Challenge_BossRaid_RewardSlot.EState.Received), (GetBalance(reward.key), screen.rewardSlot_left.CurrentState));
    }

    [Fact]
    public void The_player_is_notified_if_the_season_ends_during_a_boss_raid_or_purchase()
    {
        var oldSeason = Player.Challenge_BossRaid.CurrentSeasonCache!.SeasonInfo;
        Clock.Now = new DateTimeOffset(oldSeason.end_date.AddMinutes(-1), TimeSpan.Zero);
        HeadlessHost.RunFor(1.1f);
        AddCurrency(CurrencyKey.RaidCoin, 10_000);
        OpenView<Canvas_Challenge_BossRaid>();
        Tap(OpenView<Canvas_Challenge_BossRaidShop>().sizeSetter_shopItems[0].btn_click);
        Assert.False(UiManager.IsPopupEmpty);
        Clock.Now += TimeSpan.FromMinutes(2);
        HeadlessHost.RunFor(1.1f);
        Assert.True(UiManager.IsPopupEmpty);
        HeadlessHost.RunFor(5);
        Assert.Empty(UiManager.StaticRoot.toastMessage.Children);

        IngameManager.s_startData = new GameInitData { BossSeasonId = oldSeason.season_id };
        HVT.Game.StageEndData = new StageEndDTO { lastPlayedStage = Table.Stage[42401] };
        UiManager.Clear();
        EnterLobby();
        IngameManager.s_startData = null;
        Assert.Contains(UiManager.StaticRoot.toastMessage.GetAllInChildren<Text>(), static text => text.Value == LocalizationManager.GetLocalizedString("toast_popup_bossraid_season_changed"));
    }

    [Fact]
    public void At_midnight_all_open_screens_show_the_new_attempts()
    {
        HeadlessHost.RunFor(1.1f); // runs the first daily reset
        foreach (var ticket in (int[])[RaidTicket, SurvivalTicket])
            Player.Currency.Consume(new ItemData(ticket, GetBalance(ticket)));
        var dungeon = Player.EventDungeon.GetAllCaches().First(static it => it.Info.stage_type == EStageType.daily_main);
        while (dungeon.LeftCount > 0)
            Finish(dungeon.SendRequest_Play());
        SelectTab(Canvas_Bottom.EBottomTab.Challenge);
        OpenView<Canvas_Challenge_BossRaid>();
        OpenView<Canvas_Challenge_Survival>();
        OpenView<Canvas_DailyEventDungeon>();
        var challengeSlots = UiManager.Get<Canvas_Challenge>().sizeSetter_challengeSlots;
        Text[] attemptTexts =
        [
            challengeSlots[0].text_tryCount, challengeSlots[1].text_tryCount, UiManager.Get<Canvas_Challenge_BossRaid>().text_battleTryCount,
            UiManager.Get<Canvas_Challenge_Survival>().text_leftTryCount, UiManager.Get<Canvas_DailyEventDungeon>().dailySlot.text_remain,
        ];
        Assert.All(attemptTexts, static it => Assert.StartsWith("0", it.Value));
        Clock.Now += TimeSpan.FromDays(1);
        HeadlessHost.RunFor(2.1f);
        Assert.All(attemptTexts, static it => Assert.False(it.Value.StartsWith('0'), it.Value));
    }

    [Fact]
    public void The_ranking_is_empty_while_it_loads()
    {
        ServerData.Rivals.Add(new RankingInfo { Score = 900, Profile = """{"nickName":"Ash","characterKey":30003}""" });
        Server.LatencyFrames = 60;
        var ranking = OpenView<Canvas_Challenge_BossRaidRank>();
        Assert.Equal((0, false, false), (ranking.scroller.EntryCount, ranking.mySlot.Object.Active, ranking.userSlot_ranking1.obj_rank.Active));
        Tap(ranking.btn_rewards);
        Assert.NotEqual(0, GetOpenView<Canvas_Challenge_BossRaidRankRewards>().sizeSetter_rewardGroups.Count);
        HeadlessHost.RunFor(20);
        Assert.Equal((1, true, "Ash"), (ranking.scroller.EntryCount, ranking.mySlot.Object.Active, ranking.userSlot_ranking1.text_nickName.Value));
        var winnerModel = ranking.userSlot_ranking1.tr_chrParent.GetInChildren<RigView>()!;
        Assert.Equal((true, "chr1_cheer"), (winnerModel.Shadow is not null, winnerModel.Object.Get<Animator>()!.GetState()));
    }

    [Fact]
    public void A_ranking_opened_while_a_score_is_being_sent_shows_the_new_rank()
    {
        var raid = Player.Challenge_BossRaid;
        Finish(raid.SendRequest_LoadRankData(false));
        Clock.Now += TimeSpan.FromMinutes(1);
        Server.LatencyFrames = 60;
        raid.UpdateRankData(5000, 30002, raid.CurrentSeasonCache!.SeasonInfo.season_id).Forget();
        Assert.True(HeadlessHost.RunUntil(() => raid.myRank!.rankValue == 5000));
        var ranking = OpenView<Canvas_Challenge_BossRaidRank>();
        Assert.Equal("-", ranking.mySlot.text_rank.Value);
        HeadlessHost.RunFor(5);
        Assert.Equal("First", ranking.mySlot.usm.CurrentStateName);
    }

    [Fact]
    public void The_boss_raid_screen_shows_the_best_damage_as_soon_as_it_is_ranked()
    {
        var screen = OpenView<Canvas_Challenge_BossRaid>();
        Assert.Contains("-", screen.text_bossDamage.Value);
        Finish(Player.Challenge_BossRaid.UpdateRankData(5000, 30002, Player.Challenge_BossRaid.CurrentSeasonCache!.SeasonInfo.season_id));
        HeadlessHost.RunFor(1);
        Assert.Contains("5000", screen.text_bossDamage.Value);
    }

    /// <summary>Lets the autoplayer finish the battle and closes the result screen. Returns the score shown there.</summary>
    private static long FinishBattle(bool hasWeakHero = false)
    {
        Assert.True(HeadlessHost.RunUntil(static () => Scenes.Current == IngameScene.Name && IngameManager.GetInstanceOrNull()?.Initialized == true, timeout: 10));
        new PlayerSetup(hasWeakHero ? 50 : 50_000, hasWeakHero ? 300 : 1_000_000).AdjustStats(HVT.Game.Current);
        _ = new AutoPlayer(HVT.Game.Current);
        Assert.True(HeadlessHost.RunUntil(static () => UiManager.Get<Canvas_IngameEnd_Success>().IsActive || UiManager.Get<Canvas_IngameEnd_Fail>().IsActive, timeout: 900));
        HeadlessHost.RunFor(6);
        // A boss raid shows the victory screen even though the hero dies.
        var resultScreen = UiManager.Get<Canvas_IngameEnd_Success>().ingameEnd;
        var score = resultScreen.textKill.Value;
        resultScreen.OnClick_Exit();
        Assert.True(HeadlessHost.RunUntil(static () => Scenes.Current == nameof(ESceneName.Outgame), timeout: 10));
        HeadlessHost.RunFor(2);
        return score;
    }
}
