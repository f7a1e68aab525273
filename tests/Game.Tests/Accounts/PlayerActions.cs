/*
 * Offers named player actions that a test can run on the current session and check with a Ledger.
 * Each action picks its target from the player's present state, sends the request through the
 * game's own classes, and turns the outcome into a list of amounts, positive if granted and
 * negative if paid. Such a list can go straight into Ledger.Record, where an empty one changes
 * nothing. Rewards for level-ups are left out, because the ledger gets those from an event.
 * PayToSkipAsync, ClaimMissionAsync and Negate hold the steps that several actions share.
 */
namespace Emberwatch.Game.Tests.Accounts;

/// <summary>Player actions. Each returns the currencies it granted or cost; an empty list if it failed.</summary>
internal static class PlayerActions
{
    private const int Gold = 100001, Gem = 100002, Energy = 100003, Exp = 100012;

    /// <summary>
    /// The values are functions, so nothing touches the player until an action is called, and each
    /// call looks at the state anew.
    /// </summary>
    public static readonly Dictionary<string, Func<Task<List<ItemData>>>> All = new()
    {
        ["plays a stage"] = async () =>
        {
            var stage = Table.Stage[41001];
            // Energy is paid at the start and loot is granted at the end. If the start is refused,
            // the end must not be sent, or the loot would come for free.
            if (!await Player.Stage.SendRequest_StageStart(stage))
                return [];
            List<ItemData> loot = [new(Gold, 200), new(Exp, 60), new(Gem, 3), new(100004, 2)];
            await Player.Stage.SendRequest_StageEnd(41001, true, EBossType.FinalBoss, loot, null);
            return [.. loot, new(Energy, -stage.cost_energy)];
        },
        ["buys energy for gems"] = async () =>
        {
            var product = Player.Currency.EnergyProduct_Gem;
            return await Player.Currency.SendRequest_BuyEnergy_Gem() ? [.. product.GetRewards().initItems, Negate(product.GetCost()!.Value)] : [];
        },
        ["levels a hero up"] = async () =>
        {
            var hero = Player.Character.CharacterCaches[0];
            // The cost has to be read before the request. After a successful level-up the hero
            // would report the price of the next level.
            var cost = hero.GetLevelUpCost();
            return await hero.SendRequest_LevelUp() ? cost.ConvertAll(Negate) : [];
        },
        ["levels the weapon up"] = async () =>
        {
            var weapon = Player.Equipment.GetEquippedCacheOrNull(EEquipType.weapon)!;
            // Read beforehand for the same reason: the request changes the weapon's level.
            var cost = Player.Equipment.GetLevelUpCost(weapon.Equipment);
            return await weapon.SendRequest_LevelUp() ? cost.ConvertAll(Negate) : [];
        },
        ["levels the weapon down"] = async () => await Player.Equipment.GetEquippedCacheOrNull(EEquipType.weapon)!.SendRequest_LevelDown(),
        ["merges three pieces"] = async () =>
        {
            // Looks for three pieces of the same group and rank, below Epic. The three with the
            // lowest levels are used, so of levels 5, 1, 3 and 2 the pieces at 1, 2 and 3 are
            // merged. Only the refunds are returned, because the merged piece itself isn't a
            // currency.
            var equalItems = Player.Equipment.Inventory.Select(static piece => piece.Equipment).Where(static piece => piece.Rank < ERank.Epic)
                .GroupBy(static piece => (piece.EquipGroup, piece.Rank)).FirstOrDefault(static kind => kind.Count() >= 3);
            return equalItems is null ? [] : (await Player.Equipment.SendRequest_Merge([.. equalItems.OrderBy(static piece => piece.Level).Take(3)])).refunds;
        },
        ["opens a loot box"] = async () =>
        {
            var box = Player.Shop.GetProductCache(260204);
            return await box.SendRequest_TryPurchase() ? [.. box.GetRewards().initItems, Negate(box.GetCost()!.Value)] : [];
        },
        ["unlocks a hero"] = async () =>
        {
            var hero = Player.Character.CharacterCaches[^1];
            return await hero.SendRequest_Unlock() ? [Negate(hero.GetUnlockCost())] : [];
        },
        ["boosts the patrol"] = async () => await Player.Patrol.Request_ReceiveBoost_Energy() ?? [],
        ["claims the patrol's rewards"] = async () => await Player.Patrol.Request_ReceivePatrol() ?? [],
        ["claims a stage reward"] = async () =>
        {
            // This is the same reward at each call, so once it has been claimed, the action
            // returns an empty list.
            var reward = Player.Stage.GetAllRewardCaches()[0];
            return await reward.SendRequest_ReceiveStageRewards() == StageRewardCache.EStageRewardResponse.Success ? reward.GetRewards() : [];
        },
        ["buys a reroll"] = async () =>
        {
            var product = Player.Shop.GetProductCache(263002);
            return await product.SendRequest_TryPurchase() ? [Negate(product.GetCost()!.Value)] : [];
        },
        ["changes the nickname"] = async () =>
            await Player.OutgamePlayer.SendRequest_ChangeNickName(Player.OutgamePlayer.NickName == "Ash" ? "Ember" : "Ash") ? [new(Gem, -Player.OutgamePlayer.GetChangeNickNameCost())] : [],
        ["claims mail"] = async () =>
        {
            // Finds the first mail that hasn't been received. If there is none, no request is
            // made.
            var mail = Player.Mail.MailCaches.Find(static mail => !mail.Received);
            return mail is not null && await mail.SendRequest_ReceiveReward() ? mail.GetAllRewards(rolled: true) : [];
        },
        ["learns a talent"] = async () =>
        {
            // Requires that at least one talent is still to be learned, since First throws if it
            // finds none.
            var talent = Table.Talent.Values.First(static row => !Player.Camp_Growth.IsLearned(row.key_number));
            return await Player.Camp_Growth.SendRequest_LearnTalent(talent.key_number) ? [Negate(talent.GetCost())] : [];
        },
        ["donates for research"] = async () =>
        {
            var donation = Player.Camp_Research.GetGoldDonationCache();
            return await Player.Camp_Research.SendRequest_Donation(donation) ? [.. donation.GetRewards().initItems, Negate(donation.GetCost()!.Value)] : [];
        },
        ["researches a relic"] = async () =>
        {
            var camp = Player.Camp_Research;
            // One call does one step, depending on the slot. A finished relic is collected, an
            // unfinished one is completed for its skip cost, and an empty slot gets a new relic.
            // Several calls are needed to go through the whole cycle.
            if (camp.RelicSlots[0].RelicItem is { } relic)
                return relic.ResearchCompleted ? await camp.SendRequest_CompleteRelic(relic) ?? [] : await PayToSkipAsync(relic.GetSkipCost(), () => camp.SendRequest_SkipRelicTimer(relic));
            if (camp.AddRelicItem(100101, out var newRelic))
                await camp.SendRequest_SetRelicToSlot(newRelic, 0);
            // Putting a relic into the slot counts as no gain or cost here, as the ledger doesn't
            // track relics.
            return [];
        },
        ["sends a hero on an expedition"] = async () =>
        {
            var camp = Player.Camp_Expedition;
            // Works like the relic slot: without an expedition there is nothing to do, a running
            // one is completed or skipped, and otherwise the first hero is sent off.
            if (camp.SlotCaches[0].ExpeditionCache is not { } expedition)
                return [];
            if (expedition.IsProgressing)
                return expedition.ExpeditionCompleted ? await camp.SendRequest_Complete(expedition) ?? [] : await PayToSkipAsync(expedition.GetSkipCost(), () => camp.SendRequest_SkipTimer(expedition));
            await camp.SendRequest_StartExpedition(expedition, [Player.Character.CharacterCaches[0]]);
            return [];
        },
        ["plays a boss raid"] = async () => await Player.Challenge_BossRaid.SendRequest_Play() ? [new(CurrencyKey.RaidTicket, -1)] : [],
        ["claims a raid reward"] = async () =>
        {
            var season = Player.Challenge_BossRaid.CurrentSeasonCache!;
            // Rewards are claimed in order, so the next one follows the last received index. After
            // the last reward ElementAtOrDefault gives null, and no request is sent.
            var reward = season.PlayRewards.ElementAtOrDefault(season.PlayRewardReceivedIndex + 1);
            return reward is null ? [] : await Player.Challenge_BossRaid.SendRequest_ReceiveBossPlayReward(reward) ?? [];
        },
        ["claims a daily mission"] = () => ClaimMissionAsync(EMissionPlace.daily),
        ["claims a weekly mission"] = () => ClaimMissionAsync(EMissionPlace.weekly),
        ["claims the guide's reward"] = async () =>
        {
            // The reward is looked up before the request, because completing the mission can
            // change which quest is the current one.
            var reward = Player.GuideMission.CurrentQuest is { } quest ? Player.GuideMission.GetReward(quest) : default;
            return await Player.GuideMission.SendRequest_CompleteCurrentMission() ? [reward] : [];
        },
        ["claims a calendar reward"] = async () => await Player.DailyAttendance.DailyAttend.SendRequest_Attend(Player.DailyAttendance.LastOrder % 7 + 1) ?? [],
        ["claims a welcome calendar reward"] = async () =>
            await Player.DailyAttendance.WelcomeAttend.SendRequest_Attend(Player.DailyAttendance.WelcomeAttend.data.lastOrder + 1) ?? [],
        ["claims a level of the growth pass"] = async () =>
        {
            var level = Player.EventGrowth.GetReceivedLevel(false) + 1;
            // The table is read only after a success. A level beyond the last one is refused by
            // the request and isn't looked up.
            return await Player.EventGrowth.SendRequest_ReceiveReward(level, false) ? PlayerEventGrowth.GetRewards(Table.EventGrowth[level], false) : [];
        },
        ["enters a dungeon"] = async () =>
        {
            var dungeon = Player.EventDungeon.GetAllCaches()[0];
            return await dungeon.SendRequest_Play() ? [Negate(dungeon.GetCost())] : [];
        },
        ["plays a survival stage"] = async () =>
            await Player.Challenge_Survival.SendRequest_Play() ? [new(PlayerChallenge_Survival.enterCurrencyKey, -1)] : [],
    };

    /// <summary>
    /// The caller works out the cost before this method runs the skip. That order matters, because
    /// a completed relic reports a skip cost of 0. If the skip returns null, nothing was paid and
    /// the list stays empty.
    /// </summary>
    private static async Task<List<ItemData>> PayToSkipAsync(ItemData cost, Func<Task<List<ItemData>?>> skip) => await skip() is { } rewards ? [.. rewards, Negate(cost)] : [];

    private static async Task<List<ItemData>> ClaimMissionAsync(EMissionPlace place)
    {
        var missionSystem = Player.DailyMission.GetMissionSystem(place)!;
        // Prefers a mission whose conditions are met and that hasn't been claimed yet.
        var completedMission = missionSystem.missions.Find(row => !missionSystem.IsCompleted(row) && Player.DailyMission.GetMissionOrNull(row)!.IsAllConditionCompleted());
        // Without such a mission the request is still sent, for the second one in the list, so
        // that refused claims are exercised too. The list must therefore have at least two
        // missions.
        return await Player.DailyMission.SendRequest_TryCompleteMission(completedMission ?? missionSystem.missions[1]) ?? [];
    }

    /// <summary>
    /// Keeps the type along with the key, because Ledger.Record ignores items that aren't of type
    /// Currency.
    /// </summary>
    private static ItemData Negate(ItemData cost) => new(cost.key, -cost.amount, cost.type);
}
