/*
 * Sends the requests of the camp screens for talents, relic research and expeditions, and compares
 * balances, slots and the error codes gathered in Errors. Time is moved by setting Clock.Now,
 * after which HeadlessHost.RunFor(1.1f) gives the timers a little over a second to notice it.
 * LogIn loads the player again, which shows what was really saved. Objects taken from the caches
 * before a login are fetched anew before they are used in further requests.
 */
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;

namespace Emberwatch.Game.Tests.Progression;

public sealed class CampTests : PlayerTestBase
{
    private const int Relic = 100101; // takes an hour to research

    private static PlayerCamp_Growth Growth => Player.Camp_Growth;
    private static PlayerCamp_Research Research => Player.Camp_Research;
    private static PlayerCamp_Expedition Expeditions => Player.Camp_Expedition;
    private static int TalentPrice => Table.Talent[10001].currency_amount; // the same for the first four talents

    [Fact]
    public void Talents_are_learned_in_their_order_and_strengthen_every_hero()
    {
        var hero = Player.Character.CharacterCaches[0];
        var damage = hero.CreateFullStatus().GetValue(EStat.Damage);
        AddCurrency(Gold, 1000);
        var gold = GetBalance(Gold);

        // The second talent is refused while the first is missing, and the first can't be learned
        // twice. Neither attempt may cost gold, as the balance below shows.
        Assert.False(Finish(Growth.SendRequest_LearnTalent(10002)));
        Assert.True(Finish(Growth.SendRequest_LearnTalent(10001)));
        Assert.False(Finish(Growth.SendRequest_LearnTalent(10001)));
        Assert.Equal([EPlayerError.Camp_Growth_Inorder, EPlayerError._AlreadyLearned], Errors);
        Assert.Equal(damage + 2, hero.CreateFullStatus().GetValue(EStat.Damage));
        Assert.Equal(gold - TalentPrice, GetBalance(Gold));
        // One talent isn't a whole level yet. The fourth completes level 1.
        Assert.Equal(0, Growth.GetAllLearnedLevel());

        LogIn();
        Assert.Equal((1, 2f), (Growth.GetLastLearnOrder(ETalentType.Basic), Growth.abilities[EStat.Damage]));
    }

    [Fact]
    public void Learning_all_talents_stops_at_the_available_gold_and_level()
    {
        // One gold short of four talents: three are bought and TalentPrice - 1 is left, so the
        // next attempt fails for want of gold.
        Player.Currency.Set(Gold, TalentPrice * 4 - 1);
        Assert.True(Finish(Growth.SendRequest_LearnTalentAll()));
        Assert.Equal((3, TalentPrice - 1), (Growth.GetLastLearnOrder(ETalentType.Basic), GetBalance(Gold)));
        Assert.False(Finish(Growth.SendRequest_LearnTalentAll()));
        // Gold is now no limit, yet just the fourth talent is learned, because the player's level
        // allows no more. The call after that reports Camp_Growth_AlreadyLearn.
        AddCurrency(Gold, 1_000_000);
        var gold = GetBalance(Gold);
        Assert.True(Finish(Growth.SendRequest_LearnTalentAll())); // the fourth talent completes level 1
        Assert.Equal((4, 1, gold - TalentPrice), (Growth.GetLastLearnOrder(ETalentType.Basic), Growth.GetAllLearnedLevel(), GetBalance(Gold)));
        Assert.False(Finish(Growth.SendRequest_LearnTalentAll()));
        Assert.Equal([EPlayerError._ShortCurrency, EPlayerError.Camp_Growth_AlreadyLearn], Errors);
        Assert.Equal(0, Growth.GetLastLearnOrder(ETalentType.Epic));
    }

    [Fact]
    public void A_learned_trait_counts_in_battle()
    {
        var talent = Table.Talent.Values.First(static row => row.talent_type == ETalentType.Epic);
        // The affected stat comes from the table, so the test holds for whichever trait the first
        // epic talent has.
        var change = Table.Trait[talent.trait].GetStatModifyData(talent.trait_level);
        var hero = Player.Character.CharacterCaches[0];
        var before = hero.CreateFullStatus().GetValue(change.stat);
        Finish(Growth.SendRequest_SetTalentForce(ETalentType.Epic, 1));
        Assert.True(hero.CreateFullStatus().GetValue(change.stat) > before);
    }

    [Fact]
    public void The_rewards_of_a_relic_are_claimed_once_however_often_it_is_tapped()
    {
        Assert.True(Research.AddRelicItem(Relic, out var relic));
        Assert.True(Finish(Research.SendRequest_SetRelicToSlot(relic, 0)));
        // Slot -1 would take the relic out, which is refused once its research runs. Completing it
        // before the hour is over is refused too.
        Assert.False(Finish(Research.SendRequest_SetRelicToSlot(relic, -1)));
        Assert.Null(Finish(Research.SendRequest_CompleteRelic(relic)));
        Assert.Equal([EPlayerError._Unknown, EPlayerError._ConditionNotCompleted], Errors);
        // The one notification belongs to the running research and must be gone after the claim.
        Assert.Single(NotificationManager_HVT.Instance.ScheduledNotifications);

        Clock.Now += TimeSpan.FromHours(1);
        HeadlessHost.RunFor(1.1f);
        Assert.True(AlertManager.GetAlert(eAlertType.Camp_Research));
        LogIn();
        relic = Research.RelicSlots[0].RelicItem!;
        var gold = GetBalance(Gold);
        // The delay keeps the first claim under way while the second request starts. With instant
        // answers the two wouldn't overlap.
        Server.LatencyFrames = 2;
        var (first, second) = (Research.SendRequest_CompleteRelic(relic), Research.SendRequest_SkipRelicTimer(relic));
        Assert.Null(Finish(second));
        // The operands are evaluated from left to right, so the balance is read after the first
        // claim has finished. The sum counts the gold among the rewards and is zero if there is
        // none.
        Assert.Equal(gold + Finish(first)!.Where(static it => it.key == Gold).Sum(static it => it.amount), GetBalance(Gold));
        Assert.Empty(Research.AllRelics);
        Assert.False(Research.RelicSlots[0].HasRelic || AlertManager.GetAlert(eAlertType.Camp_Research));
        Assert.Empty(NotificationManager_HVT.Instance.ScheduledNotifications);
    }

    [Fact]
    public void A_full_relic_inventory_takes_no_more_relics()
    {
        // Fills all places but one, so of the next five relics one fits and four are dropped.
        AddCurrency(Relic, Research.relicInventorySize - 1);
        AddCurrency(Relic, 5);
        Assert.Equal(Research.relicInventorySize, Research.AllRelics.Count);
        // A relic in a research slot no longer takes a place in the inventory, so another can be
        // added.
        Assert.True(Finish(Research.SendRequest_SetRelicToSlot(Research.AllRelics[0], 0)));
        Assert.True(Research.AddRelicItem(Relic, out _));
    }

    /// <summary>
    /// No time left costs nothing, one second already costs a gem, and the second gem is due at
    /// exactly 300 seconds, not after them.
    /// </summary>
    [Theory]
    [InlineData(0, 0)]
    [InlineData(1, 1)]
    [InlineData(299, 1)]
    [InlineData(300, 2)]
    public void The_price_of_skipping_research_depends_on_the_remaining_time(int secondsLeft, int gems) => Assert.Equal(gems, GameManager.GetSkipCost(secondsLeft).amount);

    [Fact]
    public void Heroes_go_on_one_expedition_at_a_time_and_return_with_its_rewards()
    {
        var hero = Player.Character.CharacterCaches[0];
        var expedition = Expeditions.SlotCaches[0].ExpeditionCache!;
        // Slots count from 0 and expedition groups from 1, so slot 0 offers group 1.
        Assert.All(Expeditions.SlotCaches, static slot => Assert.Equal(slot.Data.slot_idx + 1, slot.ExpeditionCache!.Info.group));
        Assert.False(Finish(Expeditions.SendRequest_StartExpedition(expedition, [])));
        Assert.True(Finish(Expeditions.SendRequest_StartExpedition(expedition, [hero])));
        var otherExpedition = Expeditions.SlotCaches[1].ExpeditionCache!;
        // The hero is repeated up to the allowed number, so that the request can't fail for its
        // count and the reason must be that he is already away.
        Assert.False(Finish(Expeditions.SendRequest_StartExpedition(otherExpedition, [.. Enumerable.Repeat(hero, otherExpedition.Info.max_chr_count)])));
        Assert.Null(Finish(Expeditions.SendRequest_SkipTimer(otherExpedition)));
        Assert.Equal([EPlayerError.Camp_Expedition_CharacterCount, EPlayerError.Camp_Expedition_CharacterProgressing, EPlayerError._NotProgressing], Errors);

        Clock.Now += TimeSpan.FromSeconds(expedition.ExpeditionTime);
        LogIn();
        var slot = Expeditions.SlotCaches[0];
        expedition = slot.ExpeditionCache!;
        // The time is up, but the hero counts as away until the rewards are claimed.
        Assert.True(Expeditions.IsCharacterOnExpedition(Player.Character.CharacterCaches[0]));
        // ToArray reads the balances now. A lazy query would read them after the claim and count
        // the rewards twice.
        var balances = expedition.Info.reward.Select(GetBalance).ToArray();
        var (first, second) = (Expeditions.SendRequest_Complete(expedition), Expeditions.SendRequest_Complete(expedition));
        Assert.Null(Finish(second));
        var rewards = Finish(first)!;
        Assert.Equal(balances.Zip(rewards, static (before, it) => before + it.amount), expedition.Info.reward.Select(GetBalance));
        Assert.All(rewards.Zip(expedition.Info.reward_amount), static it => Assert.InRange(it.First.amount, it.Second.x, it.Second.y));

        // The screen shows the maximum reward, so it must be possible to get it.
        var (minAmount, maxAmount) = (expedition.Info.reward_amount[0].x, expedition.Info.reward_amount[0].y);
        var rolledAmounts = new SortedSet<long>();
        // Makes 100 rolls per possible amount, such as 500 for a range of five. If the amounts are
        // equally likely, missing the smallest or largest is practically impossible.
        for (var i = 0; i < 100 * (maxAmount - minAmount + 1); i++)
        {
            expedition.RollReward();
            rolledAmounts.Add(expedition.Rewards[0].amount);
        }
        Assert.Equal((minAmount, maxAmount), (rolledAmounts.Min, rolledAmounts.Max));

        Assert.Null(slot.ExpeditionCache);
        // One second before the wait is over the slot must still be empty, and the last second
        // fills it.
        Clock.Now += ExpeditionSlotCache.WaitTimeForNextExpedition - TimeSpan.FromSeconds(1);
        HeadlessHost.RunFor(1.1f);
        Assert.Null(slot.ExpeditionCache);
        Clock.Now += TimeSpan.FromSeconds(1);
        HeadlessHost.RunFor(1.1f);
        Assert.NotNull(slot.ExpeditionCache);
    }

    [Fact]
    public void Setting_the_clock_back_blocks_no_feature()
    {
        // Everything below starts 300 days ahead, so once the clock is set back, the stored times
        // lie far in the future.
        Clock.Now += TimeSpan.FromDays(300);
        Research.AddRelicItem(Relic, out var relic);
        Finish(Research.SendRequest_SetRelicToSlot(relic!, 0));
        var (activeSlot, emptySlot) = (Expeditions.SlotCaches[0], Expeditions.SlotCaches[1]);
        Finish(Expeditions.SendRequest_StartExpedition(activeSlot.ExpeditionCache!, [Player.Character.CharacterCaches[0]]));
        // Leaves a slot that waits for its next expedition, so this wait is tested as well.
        Finish(Expeditions.SendRequest_Delete(emptySlot.ExpeditionCache!));
        Assert.NotNull(Finish(Player.Patrol.Request_ReceivePatrol()));
        // With no energy left, any amount found at the end must have come back over time.
        Player.Currency.Consume(new ItemData(Energy, GetBalance(Energy)));
        Clock.Now -= TimeSpan.FromDays(300);
        HeadlessHost.RunFor(1.1f);
        // The patrol starts again from zero and doesn't count a negative time.
        Assert.Equal(TimeSpan.Zero, Player.Patrol.GetCurrentPatrolTime());
        // This one jump, counted from the earlier clock, must suffice for the relic, the
        // expedition, the empty slot, the patrol and some energy. Waiting out the 300 days would
        // fail here.
        Clock.Now += TimeSpan.FromSeconds(activeSlot.ExpeditionCache!.ExpeditionTime);
        HeadlessHost.RunFor(1.1f);
        Assert.True(Player.Patrol.CanReceivePatrolReward() && GetBalance(Energy) > 0);
        Assert.True(relic!.ResearchCompleted && activeSlot.ExpeditionCache.ExpeditionCompleted && emptySlot.ExpeditionCache is not null);
    }

    [Fact]
    public void A_new_login_stops_the_timers_of_the_previous_player()
    {
        Research.AddRelicItem(Relic, out var relic);
        Server.LatencyFrames = 5;
        var request = Research.SendRequest_SetRelicToSlot(relic!, 0); // still saving when the next player logs in
        // A new server has no data of the first player, so the login brings a different one.
        ServerManager.Server = new InMemoryServer();
        LogIn();
        Assert.ThrowsAny<OperationCanceledException>(() => Finish(request)); // or the request would change the new player's data
        // Longer than the relic's hour, so a timer left over from the first player would have
        // raised the alert by now.
        Clock.Now += TimeSpan.FromHours(2);
        HeadlessHost.RunFor(3);
        Assert.Empty(Save.Camp_research_relic);
        Assert.False(AlertManager.GetAlert(eAlertType.Camp_Research));
    }
}
