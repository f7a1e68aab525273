namespace HVT;

/// <summary>Spends currencies like a sensible player: on loot boxes first, then on the cheapest upgrades.</summary>
internal static class PlayerSpending
{
    private const int CrateKeyProduct = 265023;

    private static readonly (string, int)[] s_lootBoxes = [("supply crates", 260203), ("watch crates", 260222), ("watch crates", 260223)]; // the last box costs gems

    public static async Task SpendAllCurrencies(Ledger ledger)
    {
        if (Player.Unlock.IsContentsUnlocked(EUnlockContent.camp_research))
            await ledger.Record("relic slots", BuyRelicSlots);
        await ledger.Record("raid shop", BuyCrateKeys);
        if (Player.Unlock.IsContentsUnlocked(EUnlockContent.shop))
            foreach (var (name, lootBox) in s_lootBoxes)
                while (Player.Shop.GetProductCache(lootBox).HasPurchaseCost())
                    await ledger.Record(name, () => Player.Shop.GetProductCache(lootBox).SendRequest_TryPurchase());
        if (Player.Unlock.IsContentsUnlocked(EUnlockContent.equipment))
            await ledger.Record("gear", async () =>
            {
                bool hasImproved;
                do
                    hasImproved = await Merge() || await Reinforce();
                while (hasImproved);
                await EquipBestItems();
            });
        await ledger.Record("hero ranks", UpgradeHeroes);
        do
            while (FindCheapestUpgrade() is { } step)
                await ledger.Record(step.Name, step.Buy);
        while (await ledger.Record("daily offers", BuyDailyOffer));
    }

    private static async Task BuyRelicSlots()
    {
        foreach (var slot in Player.Camp_Research.RelicSlots)
            if (!slot.IsUnlocked && slot.ProductCache.HasPurchaseCost())
                await Player.Camp_Research.SendRequest_BuyRelicSlot(slot.Index);
    }

    private static async Task BuyCrateKeys()
    {
        if (Player.Challenge_BossRaid.GetBossShopProducts().Find(static it => it.Key == CrateKeyProduct) is { } key)
            while (key.GetLeftBuyCount() > 0 && key.HasPurchaseCost())
                await key.SendRequest_TryPurchase();
    }

    private static async Task UpgradeHeroes()
    {
        foreach (var hero in Player.Character.CharacterCaches)
        {
            if (hero.CanUnlock() == CharacterCache.EUnlockResponse.Success)
                await hero.SendRequest_Unlock();
            while (hero.CanRankUp() == CharacterCache.ERankUpResponse.Success)
                await hero.SendRequest_RankUp();
        }
    }

    /// <summary>Buys a daily offer for gold. Only used when there is no affordable upgrade left.</summary>
    private static async Task<bool> BuyDailyOffer() =>
        Player.Unlock.IsContentsUnlocked(EUnlockContent.shop)
        && Player.Shop.GetDailyProducts().Find(static it => it.Info.pay_key == CurrencyKey.Gold && it.GetLeftBuyCount() > 0 && it.HasPurchaseCost() && !it.HasUselessHeroPieces()) is { } offer
        && await offer.SendRequest_TryPurchase();

    private static async Task<bool> Merge()
    {
        var mergeableItems = Player.Equipment.FindMergeCandidates().Where(Player.Equipment.CanMerge)
            .GroupBy(static it => (it.EquipGroup, it.Rank, it.Reinforce)).FirstOrDefault(static it => it.Count() >= PlayerEquipment.MERGE_ITEM_COUNT);
        if (mergeableItems is null)
            return false;
        await Player.Equipment.SendRequest_MergeAll([.. mergeableItems]);
        return true;
    }

    private static async Task<bool> Reinforce()
    {
        var reinforceableItems = Player.Equipment.FindMergeCandidates().Where(Player.Equipment.CanReinforce)
            .GroupBy(static it => (it.EquipType, it.Rank, it.Reinforce)).FirstOrDefault(static it => it.Count() >= PlayerEquipment.REINFORCE_ITEM_COUNT);
        if (reinforceableItems is null)
            return false;
        await Player.Equipment.SendRequest_Reinforce([.. reinforceableItems.OrderByDescending(static it => it.Level).Take(PlayerEquipment.REINFORCE_ITEM_COUNT)]);
        return true;
    }

    /// <summary>Equips the best items. The upgrade costs of replaced items are refunded.</summary>
    private static async Task EquipBestItems()
    {
        foreach (var itemsOfType in Player.Equipment.Inventory.GroupBy(static it => it.EquipType).ToList())
        {
            var best = itemsOfType.MaxBy(static it => ((int)it.Rank, it.Reinforce))!;
            var equipped = Player.Equipment.GetEquippedCacheOrNull(itemsOfType.Key);
            if (equipped is not null && ((int)equipped.Rank, equipped.Reinforce).CompareTo(((int)best.Rank, best.Reinforce)) >= 0)
                continue;
            await best.SendRequest_EquipItem();
            if (equipped is { Level: > 1 })
                await equipped.SendRequest_LevelDown();
        }
    }

    private static (string Name, long Gold, Func<Task<bool>> Buy)? FindCheapestUpgrade()
    {
        var steps = new List<(string Name, long Gold, Func<Task<bool>> Buy)>();
        foreach (var hero in Player.Character.CharacterCaches)
            if (hero.currentPlayState_normal != ECharacterPlayState.None && hero.CanLevelUp() == CharacterCache.ELevelUpResponse.Success)
                steps.Add(("heroes", hero.GetLevelUpCost()[0].amount, hero.SendRequest_LevelUp));
        if (Player.Unlock.IsContentsUnlocked(EUnlockContent.equipment))
            foreach (var item in Player.Equipment.EquippedItems)
                if (Player.Equipment.CanLevelUp(item.Equipment))
                    steps.Add(("gear", Player.Equipment.GetLevelUpCost(item.Equipment)[0].amount, item.SendRequest_LevelUp));
        if (Player.Unlock.IsContentsUnlocked(EUnlockContent.camp_growth))
            foreach (var talent in Table.Talent.Values)
                if (Player.Camp_Growth.CanLearnTalent(talent, out _, checkOrder: true) && Player.Currency.HasCurrency(talent.GetCost()))
                    steps.Add(("talents", talent.currency_key == CurrencyKey.Gold ? talent.currency_amount : 0, () => Player.Camp_Growth.SendRequest_LearnTalent(talent.key_number)));
        return steps.Count == 0 ? null : steps.MinBy(static it => it.Gold);
    }
}
