/*
 * Tests single features of the player by calling their request methods and comparing state,
 * balances and errors with values worked out from the game's tables. Some tests write saved fields
 * or balances directly to reach a situation quickly, such as a late stage or an empty purse.
 * Time-based features are driven by moving Clock.Now. Errors collects what was reported during a
 * test, so its checks depend on the order of the steps before them.
 */
namespace Emberwatch.Game.Tests.Accounts;

/// <summary>Stages, player level, nickname, patrol and relics.</summary>
public sealed class PlayerFeatureTests : PlayerTestBase
{
    /// <summary>
    /// Kept in table order. The tests take the first entry as the earliest stage and the last as
    /// the furthest.
    /// </summary>
    private static readonly List<StageInfo> s_stages = [.. Table.Stage.Values.Where(static stage => stage.stage_type == EStageType.normal)];

    /// <summary>
    /// Stages are counted from 1, and 0 means none. A later stage replaces the saved boss even with
    /// a smaller number: (1, 9) becomes (2, 2). On the same stage a weaker result leaves it alone,
    /// and winning an earlier stage changes nothing: (3, 1) stays (3, 1). A stage counts as cleared
    /// when it was won or when a later one has been tried.
    /// </summary>
    [Theory]
    [InlineData(0, 0, 1, true, EBossType.FinalBoss, 1, 9, 1)]
    [InlineData(1, 9, 2, false, EBossType.MidBoss2, 2, 2, 1)]
    [InlineData(1, 9, 2, false, EBossType.FinalBoss, 2, 1, 1)]
    [InlineData(2, 2, 2, false, EBossType.MidBoss1, 2, 2, 1)]
    [InlineData(3, 1, 2, true, EBossType.FinalBoss, 3, 1, 2)]
    [InlineData(0, 0, 1, false, EBossType.None, 1, 0, 0)]
    public void The_furthest_stage_and_boss_are_saved(int savedStage, int savedBoss, int playedStage, bool win, EBossType boss, int expectedStage, int expectedBoss, int clearedStage)
    {
        // One less than the first key, so that first + 1 is stage 1. This needs the keys of the
        // first stages to be consecutive.
        var first = s_stages[0].key_number - 1;
        (Save.Stage.Entity.triedStage, Save.Stage.Entity.completedBoss) = (savedStage == 0 ? 0 : first + savedStage, savedBoss);
        Finish(Player.Stage.SendRequest_StageEnd(first + playedStage, win, boss, [new(Gold, 10)], null));
        Assert.Equal((first + expectedStage, expectedBoss), (Save.Stage.Entity.triedStage, Save.Stage.Entity.completedBoss));
        Assert.Equal(clearedStage == 0 ? 0 : first + clearedStage, Player.Stage.GetHighestClearedStageKey());
        // Exactly one stage beyond the highest cleared one is open. If none is cleared, that is
        // stage 1.
        Assert.Equal((true, false), (Player.Stage.IsUnlocked(first + clearedStage + 1), Player.Stage.IsUnlocked(first + clearedStage + 2)));
        // Looks into the server's document, so the progress must have been sent and not just
        // changed in memory.
        Assert.Contains($"\"Value\":{first + expectedStage}", ServerData.Documents["Stage"]);
    }

    [Fact]
    public void A_stage_costs_energy_and_its_rewards_are_claimed_in_order()
    {
        var stage = s_stages[0];
        var energy = GetBalance(Energy);
        Assert.True(Finish(Player.Stage.SendRequest_StageStart(stage)));
        Assert.Equal(energy - stage.cost_energy, GetBalance(Energy));
        // With no energy the start must be refused, and the error must name the missing currency.
        Player.Currency.Set(Energy, 0);
        Assert.False(Finish(Player.Stage.SendRequest_StageStart(stage)));
        Assert.Equal([EPlayerError._ShortCurrency], Errors);

        var rewards = Player.Stage.GetAllRewardCaches();
        // Having tried the last stage counts as having cleared those before it, which makes the
        // first rewards available without playing.
        Save.Stage.Entity.triedStage = s_stages[^1].key_number;
        Player.Unlock.UnlockContent([EUnlockContent.stage_reward]);
        // The field was written directly, so the alert has to be updated by hand.
        Player.Stage.UpdateAlert();
        Assert.True(AlertManager.GetAlert(eAlertType.StageReward));
        // The claims run one by one as the sequence is enumerated: the third reward is too early,
        // the first works once and then counts as received, and after it the second is allowed.
        Assert.Equal(
            [StageRewardCache.EStageRewardResponse.Fail_Order, StageRewardCache.EStageRewardResponse.Success, StageRewardCache.EStageRewardResponse.Fail_Received, StageRewardCache.EStageRewardResponse.Success],
            new[] { 2, 0, 0, 1 }.Select(index => Finish(rewards[index].SendRequest_ReceiveStageRewards())));
        Assert.Equal(rewards[2].Info, Player.Stage.GetTargetReward());
        // Takes the progress back. The third reward is now next in order, so the only reason left
        // to refuse it is that its stage hasn't been reached.
        Save.Stage.Entity.triedStage = 0;
        Assert.Equal(StageRewardCache.EStageRewardResponse.Fail_Locked, Finish(rewards[2].SendRequest_ReceiveStageRewards()));
    }

    [Fact]
    public void Experience_raises_the_player_level_which_grants_gold_and_unlocks_content()
    {
        var levelUpEvents = new List<object[]>();
        UiEventManager<UiEvent>.Instance.Register(this, UiEvent.LevelUp, levelUpEvents.Add);
        var gold = GetBalance(Gold);
        // The first four rows hold the experience for going from level 1 to 5. The extra point
        // added below must remain as experience on the new level.
        var requiredExp = Table.Level.Values.Take(4).Sum(static row => row.outgame_xp);
        AddCurrency(Exp, requiredExp + 1);
        // Unregistered before the checks, so that a failed one doesn't leave the listener behind
        // and the huge gain below isn't recorded.
        UiEventManager<UiEvent>.Instance.Unregister(this);
        // Experience is turned into levels at once, so its currency balance is back at 0.
        Assert.Equal((5, 1, 0), (Player.OutgamePlayer.Level, Player.OutgamePlayer.Exp, GetBalance(Exp)));
        Assert.Equal(gold + Table.Level.Values.Where(static row => row.outgame_level is >= 2 and <= 5).Sum(static row => row.outgame_reward_gold), GetBalance(Gold));
        // Four levels gained at once raise one event with the old and the new level, not four
        // events.
        Assert.Equal(new object[] { 1, 5 }, levelUpEvents.Single());
        Assert.All(Table.Unlock.Values, static row => Assert.Equal(row.condition_value <= 5, Player.Unlock.IsContentsUnlocked(row.content)));
        // Far more experience than needed must stop at the highest level.
        AddCurrency(Exp, 1_000_000_000_000);
        Assert.Equal(Table.Const.max_outgame_user_level, Player.OutgamePlayer.Level);
    }

    /// <summary>
    /// The name with 16 characters is too long, while the accepted one has 12 and shows that Korean
    /// letters, digits, spaces, hyphens, underscores and dots are allowed. Spaces between the
    /// letters don't hide a bad word.
    /// </summary>
    [Theory]
    [InlineData("", EPlayerError.Nickname_Short)]
    [InlineData("Sixteen letters!", EPlayerError.Nickname_Long)]
    [InlineData("Ash:Ember", EPlayerError.Nickname_SpecialText)]
    [InlineData("my s h it", EPlayerError.Nickname_BadWord)]
    [InlineData("밤불-지기_15 ok.", EPlayerError.None)]
    public void Nicknames_are_validated(string name, EPlayerError error)
    {
        var gems = GetBalance(Gem);
        Assert.Equal(error == EPlayerError.None, Finish(Player.OutgamePlayer.SendRequest_ChangeNickName(name)));
        Assert.Equal(error == EPlayerError.None ? [] : [error], Errors);
        // A rejected name must not cost anything.
        Assert.Equal(error == EPlayerError.None ? gems - Table.Const.change_nickname_cost : gems, GetBalance(Gem));
        // Cleared so that the last check sees just the two errors that follow.
        Errors.Clear();
        Assert.False(Finish(Player.OutgamePlayer.SendRequest_ChangeNickName(Player.OutgamePlayer.NickName)));
        Player.Currency.Set(Gem, 0);
        // An empty name would be too short, but the missing gems are reported, so the price is
        // checked before the name.
        Assert.False(Finish(Player.OutgamePlayer.SendRequest_ChangeNickName("")));
        Assert.Equal([EPlayerError.Nickname_Same, EPlayerError._ShortCurrency], Errors);
    }

    [Fact]
    public void Patrol_rewards_accumulate_over_time_and_restart_when_claimed()
    {
        var row = Table.Level.Values.First();
        Assert.NotNull(Finish(Player.Patrol.Request_ReceivePatrol()));
        // No time has passed since the first claim, so there is nothing to collect. This causes
        // the one error checked further down.
        Assert.Null(Finish(Player.Patrol.Request_ReceivePatrol()));
        Clock.Now += TimeSpan.FromMinutes(90);
        var (gold, exp) = (GetBalance(Gold), Player.OutgamePlayer.Exp);
        Server.Calls.Clear();
        var rewards = Finish(Player.Patrol.Request_ReceiveBoost_Ad());
        // Price and reward are saved in one call. If the game were closed between two calls, the player would pay for nothing.
        Assert.Single(Server.Calls);
        // The boost pays extra and leaves the accumulated patrol time as it is.
        Assert.Equal(TimeSpan.FromMinutes(90), Player.Patrol.GetCurrentPatrolTime());
        var rewardsFor90Minutes = PlayerPatrol.CalcPatrolRewards(1, TimeSpan.FromMinutes(90));
        // The table holds the gold per hour, so 90 minutes give 1.5 times that amount, with the
        // fraction cut off.
        Assert.Equal((int)(1.5 * row.patrol_gold), rewardsFor90Minutes[0].amount);
        Assert.True(GetBalance(Gold) > gold && rewards!.TrueForAll(static item => item.key != 100013));
        // The start of the patrol now lies in the future. The elapsed time must be 0, not
        // negative.
        Clock.Now -= TimeSpan.FromDays(1);
        Assert.Equal(TimeSpan.Zero, Player.Patrol.GetCurrentPatrolTime());
        Assert.Equal([EPlayerError._CannotRewardToday], Errors);
        // Uses up the remaining boosts, however many the product allows. Each purchase lowers the
        // count, which ends the loop.
        while (Player.Patrol.AdBoostProduct.GetLeftBuyCount() > 0)
            Assert.NotNull(Finish(Player.Patrol.Request_ReceiveBoost_Ad()));
        Assert.Null(Finish(Player.Patrol.Request_ReceiveBoost_Ad()));
        Assert.Equal(EPlayerError.Patrol_NoBosstAd, Errors[^1]);
    }

    [Fact]
    public void A_relic_opens_after_its_research_time_or_for_gems()
    {
        var row = Table.Currency.Values.First(static row => row.sub_type == ECurrencySubType.relic);
        // Adding the relic's currency creates the relic that AllRelics lists.
        AddCurrency(row.key_number, 1);
        var relic = Player.Camp_Research.AllRelics.Single();
        var slot = new RelicSlotCache(0);
        Assert.Equal((true, false), (slot.IsUnlocked, new RelicSlotCache(1).IsUnlocked));
        slot.SetRelic(relic);
        relic.StartResearching();
        Clock.Now += TimeSpan.FromSeconds(50.7);
        // A second start must not begin again, or the progress checked below would be 0 instead of
        // 50.
        relic.StartResearching();
        // Progress counts whole seconds, so 50.7 becomes 50 and the remaining time is a whole
        // number too.
        var left = row.relic_open_time - 50;
        Assert.Equal((50, left, false), (relic.GetProgress(), relic.GetLeftResearchTime().TotalSeconds, relic.ResearchCompleted));
        // The price rises in steps of skip_cost_time, and a started step is paid in full. If a
        // step were 60 seconds, 130 seconds left would cost 130 / 60 + 1 = 3 times the amount.
        Assert.Equal(Table.Const.skip_cost_amount * (left / Table.Const.skip_cost_time + 1), relic.GetSkipCost().amount);
        Clock.Now += TimeSpan.FromDays(9);
        Assert.Equal((true, 0), (relic.ResearchCompleted, relic.GetSkipCost().amount));
        relic.RollGacha();
        Assert.NotEmpty(relic.Rewards!);
        // Emptying the slot must also update the relic, whose slot index goes back to -1.
        slot.SetEmpty();
        Assert.Equal((-1, false), (relic.Data.slotIdx, slot.HasRelic));
    }
}
