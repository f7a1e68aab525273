using System.Diagnostics.CodeAnalysis;

namespace HVT;

/// <summary>
/// The camp's research: relics are researched in slots and yield rewards. Time also passes while the game is closed.
/// </summary>
public sealed class PlayerCamp_Research
{
    [KeyOf<ProductInfo>] public const int DONATION_GOLD_PRODUCT_KEY = 264001;
    [KeyOf<ProductInfo>] public const int DONATION_GEM_PRODUCT_KEY = 264002;

    public int relicSlotSize { get; private set; }

    /// <summary>
    /// Max. number of relics in the inventory, not counting those in research slots. If the inventory is full, new relics are
    /// lost.
    /// </summary>
    public int relicInventorySize { get; private set; }

    /// <summary>The relics in the inventory and in the research slots, oldest first.</summary>
    public List<RelicItemCache> AllRelics { get; } = [];

    public List<RelicSlotCache> RelicSlots { get; } = [];

    /// <summary>Free space in the relic inventory.</summary>
    private int FreeInventorySpace => relicInventorySize - AllRelics.Count(static relic => !relic.EquippedOnSlot);

    private static DbSet<Camp_Research_RelicData> RelicRecords => Player.DbContext.Camp_research_relic;

    public void Init()
    {
        relicSlotSize = Table.Const.relic_slot_size;
        relicInventorySize = Table.Const.relic_inv_size;
        for (var index = 0; index < relicSlotSize; index++)
            RelicSlots.Add(new RelicSlotCache(index));
        foreach (var record in RelicRecords.Values)
            if (Table.Currency.ContainsKey(record.relicKey))
                RestoreRelic(new RelicItemCache(record));
        UpdateAlert();
        Player.RunEverySecond(() =>
        {
            foreach (var slot in RelicSlots)
                if (slot.RelicItem is { } relic)
                    PlayerTime.ClampToNow(ref relic.Data.research_startTime);
            UpdateAlert(); // shows the notification dot when a relic is completed
        });
    }

    public ProductCache GetGoldDonationCache() => Player.Shop.GetProductCache(DONATION_GOLD_PRODUCT_KEY);

    public ProductCache GetGemDonationCache() => Player.Shop.GetProductCache(DONATION_GEM_PRODUCT_KEY);

    public List<RelicItemCache> GetRelicsNotResearching() => AllRelics.FindAll(static relic => !relic.IsResearching);

    public async Task<bool> SendRequest_Donation(ProductCache donation)
    {
        if (!await donation.SendRequest_TryPurchase())
            return false;
        if (donation.Key == DONATION_GEM_PRODUCT_KEY)
            TrackingEventManager.Instance.SendTrackingEventOutgame(OutgameTrackingType.camp_donation_gem, "", (int)donation.GetCost()!.Value.amount);
        else if (donation.Key == DONATION_GOLD_PRODUCT_KEY)
            TrackingEventManager.Instance.SendTrackingEventOutgame(OutgameTrackingType.camp_donation_gold, "", 0);
        return true;
    }

    /// <summary>
    /// Whether the inventory has space for all relics among these items. Check this before the player pays, because relics that
    /// don't fit are lost.
    /// </summary>
    public bool HasRoomFor(List<ItemData> items)
    {
        var relics = items.Where(static item => item.type == EItemType.Currency && Table.Currency[item.key].sub_type == ECurrencySubType.relic).Sum(static item => item.amount);
        return relics == 0 || relics <= FreeInventorySpace;
    }

    /// <summary>Adds relics to the inventory. Those that don't fit are lost.</summary>
    public void AddRelicItems(int relicKey, long amount)
    {
        for (amount = Math.Min(amount, FreeInventorySpace); amount > 0; amount--)
            AddRelicItem(relicKey, out _);
    }

    /// <summary>Adds a relic to the inventory. Returns false if the inventory is full. The caller has to save.</summary>
    public bool AddRelicItem(int relicKey, [NotNullWhen(true)] out RelicItemCache? relic)
    {
        relic = null;
        if (FreeInventorySpace < 1)
            return false;
        var record = new Camp_Research_RelicData { relicKey = relicKey };
        RelicRecords.Add(record);
        AllRelics.Add(relic = new RelicItemCache(record));
        return true;
    }

    public async Task<bool> SendRequest_BuyRelicSlot(int slotIdx)
    {
        var slot = RelicSlots[slotIdx];
        if (!await slot.ProductCache.SendRequest_TryPurchase())
            return false;
        slot.Refresh();
        return true;
    }

    public async Task<bool> SendRequest_SetRelicToSlot(RelicItemCache relic, int slotIdx)
    {
        if (slotIdx < 0 || slotIdx >= RelicSlots.Count || relic.EquippedOnSlot || RelicSlots[slotIdx].HasRelic || !AllRelics.Contains(relic))
            return Player.FailWith(EPlayerError._Unknown);
        RelicSlots[slotIdx].SetRelic(relic);
        relic.StartResearching();
        NotificationManager_HVT.Instance.SendNotification(
            LocalizationManager.GetLocalizedString("outgame_common_push_relic_title"),
            LocalizationManager.GetLocalizedString("outgame_common_push_relic_content"),
            ServerTime.Now.AddSeconds(relic.ResearchTime),
            NotificationManager_HVT.GetLocalPushId(ENotificationContent.Relic, slotIdx));
        await Player.DbContext.SaveChanges(false);
        return true;
    }

    /// <summary>
    /// Pays to complete the research immediately, and returns the rewards. Returns null if the player can't afford it or has already
    /// claimed them.
    /// </summary>
    public async Task<List<ItemData>?> SendRequest_SkipRelicTimer(RelicItemCache relic)
    {
        if (relic.ResearchCompleted)
            return await SendRequest_CompleteRelic(relic);
        var cost = relic.GetSkipCost();
        if (AllRelics.Contains(relic) && Player.Currency.TryConsume(cost.key, cost.amount))
            return await ClaimRewards(relic);
        return Player.FailWithNull(AllRelics.Contains(relic) ? EPlayerError._ShortCurrency : EPlayerError._AlreadyReceived);
    }

    /// <summary>Claims and returns the rewards of a relic. Returns null if its research isn't completed yet.</summary>
    public async Task<List<ItemData>?> SendRequest_CompleteRelic(RelicItemCache relic)
    {
        if (AllRelics.Contains(relic) && relic.ResearchCompleted)
            return await ClaimRewards(relic);
        return Player.FailWithNull(relic.ResearchCompleted ? EPlayerError._AlreadyReceived : EPlayerError._ConditionNotCompleted);
    }

    public void CompleteRelic(RelicItemCache relic)
    {
        relic.RollGacha();
        Player.Add(relic.Rewards!);
        DeleteRelic(relic);
    }

    public void DeleteRelic(RelicItemCache relic)
    {
        AllRelics.Remove(relic);
        RelicRecords.Remove(relic.Data);
        var slotIdx = relic.Data.slotIdx; // copied, because SetEmpty resets the index in the record
        if (relic.EquippedOnSlot)
            RelicSlots[slotIdx].SetEmpty();
        NotificationManager_HVT.Instance.RemoveScheduleNotification(NotificationManager_HVT.GetLocalPushId(ENotificationContent.Relic, slotIdx));
    }

    public void UpdateAlert() =>
        AlertManager.SetAlert(eAlertType.Camp_Research, RelicSlots.Exists(static slot => slot.RelicItem?.ResearchCompleted == true));

    private async Task<List<ItemData>> ClaimRewards(RelicItemCache relic)
    {
        CompleteRelic(relic);
        UpdateAlert();
        await Player.DbContext.SaveChanges(false);
        return relic.Rewards!;
    }

    /// <summary>
    /// Adds a relic from the save. If its research slot is missing or occupied, the relic moves to the inventory.
    /// </summary>
    private void RestoreRelic(RelicItemCache relic)
    {
        AllRelics.Add(relic);
        if (!relic.EquippedOnSlot)
            return;
        if (RelicSlots.Find(slot => slot.Index == relic.Data.slotIdx) is { HasRelic: false } slot)
        {
            slot.SetRelic(relic);
            relic.StartResearching();
        }
        else
            (relic.Data.slotIdx, relic.Data.isProgressing) = (-1, false);
    }
}
