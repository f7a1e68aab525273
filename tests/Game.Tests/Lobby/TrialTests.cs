/*
 * Enters the challenges of the lobby, pays for an attempt, lets Fight play the battle and compares
 * balances, tries and screens with the values noted beforehand. Fight waits for the battle scene,
 * hands the game to the autoplayer and returns once the lobby is back, so views are fetched again
 * after it. The other tests play no battle: they move the clock, delay the server or send ranking
 * updates directly. After such a step the headless host has to run for a while before the screens
 * can show the result.
 */
using Emberwatch.Engine;
using Qels.Common.Proto.Api;

namespace Emberwatch.Game.Tests.Lobby;

/// <summary>Starts each challenge from its screen, plays the battle and checks the rewards back in the lobby.</summary>
public sealed class TrialTests : InLobby
{
    /// <summary>
    /// Item keys of the entries: one is consumed for each raid or vigil that is started.
    /// </summary>
    private const int RaidEntry = 100031, VigilEntry = 100032;

    public TrialTests()
    {
        // Fight waits for the battle scene to become current, so scene and controller are
        // registered before any test starts a battle.
        IngameScene.Register();
        IngameUiController.Register();
    }

    [Fact]
    public void A_night_of_the_vigil_costs_a_tag_pays_what_it_showed_and_leads_to_the_next()
    {
        var vigil = GoInto<Canvas_Challenge_Survival>();
        // Nothing has been completed yet, so the first step is the one that will be played.
        var prizes = Table.Survival.Values.First(static row => row.step == 1);
        var (tags, gold, gems) = (Held(VigilEntry), Held(Gold), Held(Gem));
        Tap(vigil.btn_battle, wait: 0);
        Tap(vigil.btn_battle, wait: 0); // a second tap must not pay again
        Fight();

        Assert.Equal((tags - 1, 1), (Held(VigilEntry), Player.Challenge_Survival.CompletedStep));
        // Only a lower bound is checked, so the battle may pay more than the prizes shown. The
        // table stores the amounts as text, hence the parsing.
        Assert.InRange(Held(Gold) - gold, long.Parse(prizes.reward_amount[0]), long.MaxValue);
        Assert.InRange(Held(Gem) - gems, long.Parse(prizes.reward_amount[1]), long.MaxValue);
        Assert.True(IsOpen<Canvas_Challenge_Survival>());
        vigil = UiManager.Get<Canvas_Challenge_Survival>();
        // Completing the first night moves the screen on to the second. With 3 tags at the start,
        // the counter must read 2/3.
        Assert.Equal(("Night 2", $"{tags - 1}/3"), (vigil.text_currentStep.Value, vigil.text_leftTryCount.Value));
        // The tab that the back button leads to.
        Assert.Equal(Canvas_Bottom.EBottomTab.Challenge, UiManager.Get<Canvas_Bottom>().CurSlot!.TabType);
    }

    [Fact]
    public void A_cave_costs_energy_and_one_of_its_tries()
    {
        var caves = GoInto<Canvas_DailyEventDungeon>();
        // Takes the first daily dungeon that is open on the current day, because the others can't
        // be entered.
        var (energy, cave) = (Held(Energy), Player.EventDungeon.GetAllCaches().First(static it => it.Info.stage_type == EStageType.daily && it.IsTargetDay()));
        // The position among the daily dungeons doubles as the index of the slot on the screen.
        // The tries are noted now because the cache changes with the battle.
        var (tries, place) = (cave.LeftCount, Player.EventDungeon.GetAllCaches().FindAll(static it => it.Info.stage_type == EStageType.daily).IndexOf(cave));
        caves.dungeonSlots[place].button_playEnergy.Press();
        caves.dailySlot.button_playEnergy.Press(); // ignored: the other dungeon is already starting
        Fight();

        // The exact differences also show that the second press neither cost energy nor used up a
        // try.
        Assert.Equal((energy - cave.Info.cost_energy, tries - 1), (Held(Energy), cave.LeftCount));
        Assert.True(IsOpen<Canvas_DailyEventDungeon>());
        Assert.StartsWith($"{tries - 1}", UiManager.Get<Canvas_DailyEventDungeon>().dungeonSlots[place].text_remain.Value);
    }

    [Fact]
    public void A_hunt_counts_for_the_chests_and_the_league()
    {
        GoInto<Canvas_Challenge_BossRaid>();
        var (permits, season) = (Held(RaidEntry), Player.Challenge_BossRaid.CurrentSeasonCache!);
        Tap(UiManager.Get<Canvas_Challenge_BossRaid>().btn_Battle, wait: 0);
        // Weak equipment lets the hero die, which is how this hunt ends. The returned score must
        // reappear as the player's ranking value.
        var shown = Fight(weak: true);

        Assert.Equal((permits - 1, 1), (Held(RaidEntry), season.PlayedCount));
        Assert.True(IsOpen<Canvas_Challenge_BossRaid>());
        // Gives the screen time to take in the new ranking before its texts are read.
        HeadlessHost.Run(1);
        var hunt = UiManager.Get<Canvas_Challenge_BossRaid>();
        Assert.InRange(shown, 1, long.MaxValue);
        Assert.Equal(shown, Player.Challenge_BossRaid.myRank!.rankValue);
        // A dash stands in the text as long as no damage is known.
        Assert.DoesNotContain("-", hunt.text_bossDamage.Value);
        Assert.Equal(Challenge_BossRaid_RewardSlot.EState.CanReceive, hunt.rewardSlot_left.CurrentState);
        // The balance is noted before the chest is opened. Two presses must then add the reward
        // only once.
        var (reward, before) = (hunt.rewardSlot_left.PlayRewardInfo.GetRewards()[0], Held(hunt.rewardSlot_left.PlayRewardInfo.GetRewards()[0].key));
        hunt.rewardSlot_left.btn_Click.Press();
        hunt.rewardSlot_left.btn_Click.Press();
        HeadlessHost.Run(1);
        Assert.Equal((before + reward.amount, Challenge_BossRaid_RewardSlot.EState.Received), (Held(reward.key), hunt.rewardSlot_left.CurrentState));
    }

    [Fact]
    public void Who_hunts_or_buys_across_the_end_of_a_season_is_told_so()
    {
        var old = Player.Challenge_BossRaid.CurrentSeasonCache!.SeasonInfo;
        // Puts the clock one minute before the end of the season, taking the end date as UTC.
        Clock.Now = new DateTimeOffset(old.end_date.AddMinutes(-1), TimeSpan.Zero);
        HeadlessHost.Run(1.1f);
        Give(CurrencyKey.RaidCoin, 10_000);
        GoInto<Canvas_Challenge_BossRaid>();
        Tap(GoInto<Canvas_Challenge_BossRaidShop>().sizeSetter_shopItems[0].btn_click);
        Assert.False(UiManager.IsPopupEmpty);
        // Two minutes lead from one minute before the end to one minute after it. The open
        // purchase dialog must then close by itself.
        Clock.Now += TimeSpan.FromMinutes(2);
        HeadlessHost.Run(1.1f);
        Assert.True(UiManager.IsPopupEmpty);
        HeadlessHost.Run(5);
        // Earlier messages have to be gone, so that the one found below can only come from
        // entering the lobby again.
        Assert.Empty(UiManager.StaticRoot.toastMessage.Children);

        // Imitates the return from a hunt that began in the old season, without playing it: the
        // start data still carry the old season's id.
        IngameManager.s_startData = new GameInitData { BossSeasonId = old.season_id };
        HVT.Game.StageEndData = new StageEndDTO { lastPlayedStage = Table.Stage[42401] };
        UiManager.Clear();
        EnterLobby();
        // The field is static and would otherwise carry the old season into the next lobby.
        IngameManager.s_startData = null;
        Assert.Contains(UiManager.StaticRoot.toastMessage.GetAllInChildren<Text>(), static text => text.Value == LocalizationManager.GetLocalizedString("toast_popup_bossraid_season_changed"));
    }

    [Fact]
    public void Midnight_brings_new_tries_to_whatever_is_open()
    {
        HeadlessHost.Run(1.1f); // runs the first daily reset
        // Consumes the full balance of both entries, so that the counters start from 0.
        foreach (var ticket in (int[])[RaidEntry, VigilEntry])
            Player.Currency.Consume(new ItemData(ticket, Held(ticket)));
        var cave = Player.EventDungeon.GetAllCaches().First(static it => it.Info.stage_type == EStageType.daily_main);
        // Plays the cave until no try is left. The loop relies on each request lowering the count.
        while (cave.LeftCount > 0)
            Finish(cave.SendRequest_Play());
        GoTo(Canvas_Bottom.EBottomTab.Challenge);
        // The screens are opened before midnight, so they have to update themselves instead of
        // loading fresh values on opening.
        GoInto<Canvas_Challenge_BossRaid>();
        GoInto<Canvas_Challenge_Survival>();
        GoInto<Canvas_DailyEventDungeon>();
        var trials = UiManager.Get<Canvas_Challenge>().sizeSetter_challengeSlots;
        // Holds the text objects, not their strings, so the same list shows the new values after
        // the reset.
        Text[] tries =
        [
            trials[0].text_tryCount, trials[1].text_tryCount, UiManager.Get<Canvas_Challenge_BossRaid>().text_battleTryCount,
            UiManager.Get<Canvas_Challenge_Survival>().text_leftTryCount, UiManager.Get<Canvas_DailyEventDungeon>().dailySlot.text_remain,
        ];
        Assert.All(tries, static it => Assert.StartsWith("0", it.Value));
        Clock.Now += TimeSpan.FromDays(1);
        HeadlessHost.Run(2.1f);
        // A counter such as 0/3 must no longer begin with 0. The second argument prints the text
        // if the check fails.
        Assert.All(tries, static it => Assert.False(it.Value.StartsWith('0'), it.Value));
    }

    [Fact]
    public void A_ranking_that_takes_its_time_shows_nobody_meanwhile()
    {
        Stored.Rivals.Add(new RankingInfo { Score = 900, Profile = """{"nickName":"Ash","characterKey":30003}""" });
        // Keeps the reply away long enough for the empty ranking to be examined.
        Server.Delay = 60;
        var ranking = GoInto<Canvas_Challenge_BossRaidRank>();
        Assert.Equal((0, false, false), (ranking.scroller.NumberOfCells, ranking.mySlot.Object.Active, ranking.userSlot_ranking1.obj_rank.Active));
        Tap(ranking.btn_rewards);
        // The reward list must be filled even while the ranking is still loading.
        Assert.NotEqual(0, Open<Canvas_Challenge_BossRaidRankRewards>().sizeSetter_rewardGroups.Count);
        HeadlessHost.Run(20);
        // The only cell belongs to the rival, since the player has a slot of their own.
        Assert.Equal((1, true, "Ash"), (ranking.scroller.NumberOfCells, ranking.mySlot.Object.Active, ranking.userSlot_ranking1.text_nickName.Value));
        var best = ranking.userSlot_ranking1.tr_chrParent.GetInChildren<RigView>()!;
        Assert.Equal((true, "chr1_cheer"), (best.Shadow is not null, best.Object.Get<Animator>()!.State()));
    }

    [Fact]
    public void The_ranking_that_is_opened_while_it_hears_of_a_hunt_shows_the_new_place_too()
    {
        var raid = Player.Challenge_BossRaid;
        Finish(raid.SendRequest_LoadRankData(false));
        Clock.Now += TimeSpan.FromMinutes(1);
        Server.Delay = 60;
        // Not awaited, so that the ranking can be opened while the update is still running.
        raid.UpdateRankData(5000, 30002, raid.CurrentSeasonCache!.SeasonInfo.season_id).Forget();
        // The player's new score is known locally before the place is, which is why the slot still
        // shows a dash below.
        Assert.True(HeadlessHost.RunUntil(() => raid.myRank!.rankValue == 5000));
        var ranking = GoInto<Canvas_Challenge_BossRaidRank>();
        Assert.Equal("-", ranking.mySlot.text_rank.Value);
        HeadlessHost.Run(5);
        // The window stays open, so the new place must reach it without another visit.
        Assert.Equal("First", ranking.mySlot.usm.CurrentStateName);
    }

    [Fact]
    public void The_hunt_shows_the_best_damage_as_soon_as_the_ranking_knows_it()
    {
        var hunt = GoInto<Canvas_Challenge_BossRaid>();
        Assert.Contains("-", hunt.text_bossDamage.Value);
        // Finishes the update while the screen is open. The dash must give way to the new damage
        // without reopening it.
        Finish(Player.Challenge_BossRaid.UpdateRankData(5000, 30002, Player.Challenge_BossRaid.CurrentSeasonCache!.SeasonInfo.season_id));
        HeadlessHost.Run(1);
        Assert.Contains("5000", hunt.text_bossDamage.Value);
    }

    /// <summary>Lets the autoplayer finish the battle and closes the result screen. Returns the score shown there.</summary>
    private static long Fight(bool weak = false)
    {
        // The scene can be current before its manager is initialized, and the following steps need
        // the running game.
        Assert.True(HeadlessHost.RunUntil(static () => Scenes.Current == IngameScene.Name && IngameManager.GetInstanceOrNull()?.Initialized == true, atMost: 10));
        new Wardrobe(weak ? 50 : 50_000, weak ? 300 : 1_000_000).Strengthen(HVT.Game.Current);
        // The instance isn't kept, as creating it is enough to have the game played.
        _ = new AutoPlayer(HVT.Game.Current);
        // Either end screen ends the wait, so a lost battle doesn't run into the time limit.
        Assert.True(HeadlessHost.RunUntil(static () => UiManager.Get<Canvas_IngameEnd_Success>().IsActive || UiManager.Get<Canvas_IngameEnd_Fail>().IsActive, atMost: 900));
        HeadlessHost.Run(6);
        // A boss raid shows the victory screen even though the hero dies.
        var end = UiManager.Get<Canvas_IngameEnd_Success>().ingameEnd;
        // Read before leaving, while the result screen still belongs to the current scene.
        var score = end.textKill.Value;
        end.OnClick_Exit();
        Assert.True(HeadlessHost.RunUntil(static () => Scenes.Current == nameof(ESceneName.Outgame), atMost: 10));
        // Lets the lobby settle, so that callers find the challenge screen open again.
        HeadlessHost.Run(2);
        return score;
    }
}
