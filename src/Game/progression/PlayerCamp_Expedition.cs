namespace HVT;

/// <summary>
/// The camp's expeditions: heroes leave for some time and return with rewards. Time also passes while the game is closed.
/// </summary>
public sealed class PlayerCamp_Expedition
{
    public const int EXPEDITION_COUNT = 3;

    public List<ExpeditionSlotCache> SlotCaches { get; } = [];

    private static DbSet<Camp_ExpeditionData> Records => Player.DbContext.Camp_expedition;

    public void Init()
    {
        for (var index = 0; index < EXPEDITION_COUNT; index++)
        {
            var record = Records.Values.FirstOrDefault(record => record.slot_idx == index);
            if (record is null)
                Records.Add(record = new Camp_ExpeditionData { slot_idx = index });
            SlotCaches.Add(new ExpeditionSlotCache(record));
        }
        UpdateExpeditions();
        Player.RunEverySecond(() =>
        {
            foreach (var slot in SlotCaches)
            {
                PlayerTime.ClampToNow(ref slot.Data.startTime);
                PlayerTime.ClampToNow(ref slot.Data.completedTime);
            }
            UpdateExpeditions();
        });
    }

    /// <summary>Creates new expeditions in empty slots whose waiting time is over. The next save includes them.</summary>
    public void UpdateExpeditions()
    {
        foreach (var slot in SlotCaches)
            if (slot.ExpeditionCache is null && slot.GetLeftTimeToNextExpedition() <= TimeSpan.Zero && RollExpedition(slot.Data.slot_idx + 1) is { } newExpedition)
                slot.SetNewExpedition(newExpedition);
    }

    /// <summary>Selects a random expedition of the group. Returns null if the group has none.</summary>
    public ExpeditionInfo? RollExpedition(int group) => Table.Camp_Expedition.Values.Where(row => row.group == group).ToList().SelectRandom();

    public bool IsCharacterOnExpedition(CharacterCache hero) => SlotCaches.Exists(slot => slot.ExpeditionCache?.Characters.Contains(hero) == true);

    public async Task<bool> SendRequest_StartExpedition(ExpeditionCache expedition, List<CharacterCache> heroes)
    {
        var error = heroes.Count != expedition.Info.max_chr_count ? EPlayerError.Camp_Expedition_CharacterCount
            : expedition.IsProgressing ? EPlayerError._AlreadyProgressing
            : heroes.Exists(IsCharacterOnExpedition) ? EPlayerError.Camp_Expedition_CharacterProgressing
            : FindSlotOrNull(expedition) is null ? EPlayerError._Unknown
            : EPlayerError.None;
        if (error != EPlayerError.None)
            return Player.FailWith(error);
        expedition.StartExpedition(heroes.ConvertAll(static hero => hero.Key));
        NotificationManager_HVT.Instance.SendNotification(
            LocalizationManager.GetLocalizedString("outgame_common_push_expedition_title"),
            LocalizationManager.GetLocalizedString("outgame_common_push_expedition_content"),
            ServerTime.Now.AddSeconds(expedition.ExpeditionTime),
            GetNotificationId(expedition));
        await Player.DbContext.SaveChanges(false);
        return true;
    }

    /// <summary>
    /// Pays to complete an expedition immediately, and returns its rewards. Returns null if the player can't afford it or the
    /// expedition isn't in progress.
    /// </summary>
    public async Task<List<ItemData>?> SendRequest_SkipTimer(ExpeditionCache expedition)
    {
        if (FindSlotOrNull(expedition) is null || !expedition.IsProgressing)
            return Player.FailWithNull(EPlayerError._NotProgressing);
        if (expedition.ExpeditionCompleted)
            return await SendRequest_Complete(expedition);
        var cost = expedition.GetSkipCost();
        if (!Player.Currency.HasCurrency(cost))
            return Player.FailWithNull(EPlayerError._ShortCurrency);
        Player.Currency.Consume(cost);
        return await ClaimRewards(expedition);
    }

    /// <summary>Cancels an expedition without rewards, or discards one that hasn't started.</summary>
    public async Task SendRequest_Delete(ExpeditionCache expedition)
    {
        if (FindSlotOrNull(expedition) is not { } slot)
            return;
        slot.SetEmpty();
        NotificationManager_HVT.Instance.RemoveScheduleNotification(GetNotificationId(expedition));
        await Player.DbContext.SaveChanges(false);
    }

    /// <summary>Claims and returns the rewards of an expedition. Returns null if the expedition isn't completed yet.</summary>
    public async Task<List<ItemData>?> SendRequest_Complete(ExpeditionCache expedition)
    {
        if (FindSlotOrNull(expedition) is not null && expedition.ExpeditionCompleted)
            return await ClaimRewards(expedition);
        return Player.FailWithNull(EPlayerError._ConditionNotCompleted);
    }

    public void Complete(ExpeditionCache expedition)
    {
        expedition.RollReward();
        Player.Add(expedition.Rewards);
        FindSlotOrNull(expedition)?.SetEmpty();
        NotificationManager_HVT.Instance.RemoveScheduleNotification(GetNotificationId(expedition));
    }

    public void UpdateAlert() { } // expeditions have no notification dot

    private async Task<List<ItemData>> ClaimRewards(ExpeditionCache expedition)
    {
        Complete(expedition);
        await Player.DbContext.SaveChanges(false);
        return expedition.Rewards;
    }

    /// <summary>
    /// Returns the slot of an expedition. Returns null if the expedition has ended, which a screen may not know yet.
    /// </summary>
    private ExpeditionSlotCache? FindSlotOrNull(ExpeditionCache expedition) => SlotCaches.Find(slot => slot.ExpeditionCache == expedition);

    private static PlayerPrefsInt GetNotificationId(ExpeditionCache expedition) =>
        NotificationManager_HVT.GetLocalPushId(ENotificationContent.Expedition, expedition.Data.slot_idx);
}
