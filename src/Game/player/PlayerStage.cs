namespace HVT;

/// <summary>
/// Progress through the normal stages. Their keys are consecutive, so only the highest stage played and the furthest boss
/// reached there are saved.
/// </summary>
public sealed class PlayerStage
{
    /// <summary>
    /// Name of the preference for the stage selected on the world map. If it is missing, the map selects the furthest stage.
    /// </summary>
    public const string SelectedStagePreferenceKey = "world_lastStage";

    private readonly Dictionary<int, StageRewardCache> m_rewardCaches = [];

    public int MaxRewardIndex { get; private set; }

    private static StageData SavedData => Player.DbContext.Stage.Entity;

    public void Init()
    {
        MaxRewardIndex = Table.StageReward.Values.Max(static row => row.order);
        foreach (var (key, row) in Table.StageReward)
            m_rewardCaches.Add(key, new StageRewardCache(row, Player.DbContext));
        UpdateAlert();
    }

    public static int CompareStageKey(int stageKey1, int stageKey2) => stageKey1.CompareTo(stageKey2);

    public static StageInfo? GetPrevStageOrNull(int stageKey) =>
        Table.Stage.TryGetValue(stageKey - 1, out var previous) && previous.stage_type == Table.Stage[stageKey].stage_type ? previous : null;

    public bool IsStageCleared(int stageKey) =>
        SavedData.triedStage > 0 && (stageKey < SavedData.triedStage || (stageKey == SavedData.triedStage && SavedData.completedBoss == (int)EBossType.FinalBoss));

    public bool IsUnlocked(int stageKey) => GetPrevStageOrNull(stageKey) is not { } previous || IsStageCleared(previous.key_number);

    public bool IsChapterUnlocked(int chapter) => IsUnlocked(GetNormalStages(chapter).First(static stage => stage.stage_num == 1).key_number);

    public int GetHighestTriedStageKey() => SavedData.triedStage;

    /// <summary>0 if no stage is cleared. Ignores stages that are missing in the table.</summary>
    public int GetHighestClearedStageKey() =>
        Table.Stage.Values.LastOrDefault(row => row.stage_type == EStageType.normal && IsStageCleared(row.key_number))?.key_number ?? 0;

    public int GetHighestStageInChapter(int chapter) => GetNormalStages(chapter).Last().key_number;

    /// <summary>Pays the energy cost of a stage. Returns false if the player can't afford it.</summary>
    public async Task<bool> SendRequest_StageStart(StageInfo info)
    {
        var cost = new ItemData(CurrencyKey.Energy, info.cost_energy);
        if (!Player.Currency.HasCurrency(cost))
            return Player.FailWith(EPlayerError._ShortCurrency);
        Player.Currency.Consume(cost);
        HandleStageStartTrackingEvent(info);
        await Player.DbContext.SaveChanges(false);
        return true;
    }

    /// <summary>Grants the rewards of a battle and records the progress.</summary>
    /// <param name="boss">
    /// FinalBoss after a victory. After a defeat, the boss that was still undefeated, if it or its guardian had spawned; otherwise None.
    /// </param>
    /// <param name="bossSeason">The season id of a boss raid, otherwise null.</param>
    /// <param name="raid">The score and hero of a boss raid.</param>
    public async Task SendRequest_StageEnd(int stageKey, bool win, EBossType boss, List<ItemData> rewards, string? bossSeason, (long Score, int Hero) raid = default)
    {
        Player.Add(rewards);
        Player.DbContext.Database.LastRewardedBattle = IngameData.FileTimestamp;
        switch (Table.Stage[stageKey].stage_type)
        {
            case EStageType.normal:
                HandleNormalGameEnd(stageKey, win, boss);
                break;
            case EStageType.boss_raid:
                Player.Challenge_BossRaid.StoreUnsentScore(raid.Score, raid.Hero, bossSeason);
                break;
            case EStageType.survival when win:
                Player.Challenge_Survival.OnSuccessStep(stageKey);
                break;
        }
        await Player.DbContext.SaveChanges(false);
        UpdateAlert();
        if (bossSeason is not null)
            Player.Challenge_BossRaid.UpdateRankData(raid.Score, raid.Hero, bossSeason).Forget(); // not awaited, because the ranking server may be slow
    }

    public void HandleNormalGameEnd(int stageKey, bool win, EBossType boss)
    {
        // FinalBoss means that the stage is cleared. Therefore, a defeat by the final boss is saved as MidBoss1.
        var progress = (int)(win ? EBossType.FinalBoss : boss == EBossType.FinalBoss ? EBossType.MidBoss1 : boss);
        if (stageKey < SavedData.triedStage)
            return;
        if (win && !IsStageCleared(stageKey))
            Preferences.Delete(SelectedStagePreferenceKey); // without a saved selection, the map selects the next stage
        SavedData.completedBoss = stageKey > SavedData.triedStage ? progress : Math.Max(SavedData.completedBoss, progress);
        SavedData.triedStage = stageKey;
        if (win)
            QuestProgress.Set(EQuestConditionType.achieve_main_stage, stageKey);
    }

    public void HandleStageStartTrackingEvent(StageInfo info)
    {
        if (info.IsFirstStage)
            TrackingEventManager.Instance.SendTrackingEventNRU(NRUEventTrackingType.NRU_04_first_stage_start);
    }

    public List<StageRewardCache> GetAllRewardCaches() => [.. m_rewardCaches.Values];

    public StageRewardCache GetRewardCache(int rewardKey) => m_rewardCaches[rewardKey];

    /// <summary>The next reward to claim, or the last one if all are claimed.</summary>
    public StageRewardInfo? GetTargetReward()
    {
        var order = Math.Min(SavedData.receivedStageRewardOrder + 1, MaxRewardIndex);
        return Table.StageReward.Values.FirstOrDefault(row => row.order == order);
    }

    public void UpdateAlert()
    {
        var next = m_rewardCaches.Values.FirstOrDefault(static reward => !reward.IsUnlocked() || !reward.WasReceiveReward());
        AlertManager.SetAlert(eAlertType.StageReward, Player.Unlock.IsContentsUnlocked(EUnlockContent.stage_reward) && next?.IsUnlocked() == true);
    }

    private static IEnumerable<StageInfo> GetNormalStages(int chapter) =>
        Table.Stage.Values.Where(stage => stage.stage_type == EStageType.normal && stage.chapter_num == chapter);
}
