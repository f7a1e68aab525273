namespace HVT;

/// <summary>
/// How far the player has come on the road. Stages of one type are numbered without a gap, so the highest one tried and
/// the bosses beaten there tell everything.
/// </summary>
public sealed class PlayerStage
{
    /// <summary>The preference that holds the beacon chosen on the map. Without it the map shows how far he has come.</summary>
    public const string ChoicePreference = "world_lastStage";

    private readonly Dictionary<int, StageRewardCache> m_rewardCaches = [];

    public int MaxRewardIndex { get; private set; }

    private static StageData Record => Player.DbContext.Stage.Entity;

    public void Init()
    {
        MaxRewardIndex = Table.StageReward.Values.Max(static row => row.order);
        foreach (var (key, row) in Table.StageReward)
            m_rewardCaches.Add(key, new StageRewardCache(row, Player.DbContext));
        UpdateAlert();
    }

    public static int CompareStageKey(int stageKey1, int stageKey2) => stageKey1.CompareTo(stageKey2);

    public static StageInfo? GetPrevStageOrNull(int stageKey) =>
        Table.Stage.TryGetValue(stageKey - 1, out var before) && before.stage_type == Table.Stage[stageKey].stage_type ? before : null;

    public bool IsStageCleared(int stageKey) =>
        Record.triedStage > 0 && (stageKey < Record.triedStage || (stageKey == Record.triedStage && Record.completedBoss == (int)EBossType.FinalBoss));

    public bool IsUnlocked(int stageKey) => GetPrevStageOrNull(stageKey) is not { } before || IsStageCleared(before.key_number);

    public bool IsChapterUnlocked(int chapter) => IsUnlocked(NormalStages(chapter).First(static stage => stage.stage_num == 1).key_number);

    public int GetHighestTriedStageKey() => Record.triedStage;

    /// <summary>Of those that this copy knows; 0 when none is.</summary>
    public int GetHighestClearedStageKey() =>
        Table.Stage.Values.LastOrDefault(row => row.stage_type == EStageType.normal && IsStageCleared(row.key_number))?.key_number ?? 0;

    public int GetHighestStageInChapter(int chapter) => NormalStages(chapter).Last().key_number;

    /// <summary>Pays the way. False when there is not enough energy.</summary>
    public async Task<bool> SendRequest_StageStart(StageInfo info)
    {
        var cost = new ItemData(CurrencyKey.Energy, info.cost_energy);
        if (!Player.Currency.HasCurrency(cost))
            return Player.Refuse(EPlayerError._ShortCurrency);
        Player.Currency.Consume(cost);
        HandleStageStartTrackingEvent(info);
        await Player.DbContext.SaveChanges(false);
        return true;
    }

    /// <summary>Grants what a run brought home and notes how far it came.</summary>
    /// <param name="boss">The last boss met.</param>
    /// <param name="bossSeason">Of a boss raid.</param>
    /// <param name="raid">What its ranking is to hear.</param>
    public async Task SendRequest_StageEnd(int stageKey, bool win, EBossType boss, List<ItemData> rewards, string? bossSeason, (long Score, int Hero) raid = default)
    {
        Player.Add(rewards);
        Player.DbContext.Database.PaidRun = IngameData.Stamp;
        switch (Table.Stage[stageKey].stage_type)
        {
            case EStageType.normal:
                HandleNormalGameEnd(stageKey, win, boss);
                break;
            case EStageType.boss_raid:
                Player.Challenge_BossRaid.KeepScore(raid.Score, raid.Hero, bossSeason);
                break;
            case EStageType.survival when win:
                Player.Challenge_Survival.OnSuccessStep(stageKey);
                break;
        }
        await Player.DbContext.SaveChanges(false);
        UpdateAlert();
        if (bossSeason is not null)
            SendRaidScore(raid.Score, raid.Hero, bossSeason).Forget(); // nobody is to wait for the ranking, which may take its time
    }

    public void HandleNormalGameEnd(int stageKey, bool win, EBossType boss)
    {
        // Who falls to the final boss has only got past the first.
        var progress = (int)(win ? EBossType.FinalBoss : boss == EBossType.FinalBoss ? EBossType.MidBoss1 : boss);
        if (stageKey < Record.triedStage)
            return;
        if (win && !IsStageCleared(stageKey))
            Preferences.Delete(ChoicePreference); // the next one burns low already
        Record.completedBoss = stageKey > Record.triedStage ? progress : Math.Max(Record.completedBoss, progress);
        Record.triedStage = stageKey;
        if (win)
            QuestProgress.Set(EQuestConditionType.achieve_main_stage, stageKey);
    }

    public void HandleStageStartTrackingEvent(StageInfo info)
    {
        if (info.IsFirstOfAll)
            TrackingEventManager.Instance.SendTrackingEventNRU(NRUEventTrackingType.NRU_04_first_stage_start);
    }

    public List<StageRewardCache> GetAllRewardCaches() => [.. m_rewardCaches.Values];

    public StageRewardCache GetRewardCache(int rewardKey) => m_rewardCaches[rewardKey];

    /// <summary>The next one to claim, or the last when all are claimed.</summary>
    public StageRewardInfo? GetTargetReward()
    {
        var order = Math.Min(Record.receivedStageRewardOrder + 1, MaxRewardIndex);
        return Table.StageReward.Values.FirstOrDefault(row => row.order == order);
    }

    public void UpdateAlert()
    {
        var next = m_rewardCaches.Values.FirstOrDefault(static reward => !reward.IsUnlocked() || !reward.WasReceiveReward());
        AlertManager.SetAlert(eAlertType.StageReward, Player.Unlock.IsContentsUnlocked(EUnlockContent.stage_reward) && next?.IsUnlocked() == true);
    }

    private static IEnumerable<StageInfo> NormalStages(int chapter) =>
        Table.Stage.Values.Where(stage => stage.stage_type == EStageType.normal && stage.chapter_num == chapter);

    /// <summary>A ranking that fails must not cost the rewards.</summary>
    private static async Task SendRaidScore(long score, int hero, string season)
    {
        try
        {
            await Player.Challenge_BossRaid.UpdateRankData(score, hero, season);
        }
        catch (Exception error) when (error is not OperationCanceledException) // he has left; the next login tells it
        {
            Log.Error("PlayerStage", error);
        }
    }
}
