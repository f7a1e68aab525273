/*
 * Runs two sets of missions on top of the shared quest system and mirrors their progress into the
 * save. A mission's quest has the mission's key as its id; quest events arrive through three
 * listeners, which add, update and remove the saved record. Claiming goes the other way: it
 * completes the quest, adds the reward, marks the mission in its MissionSystem and then saves. Day
 * and week changes clear the matching system. Init has to run before a mission is claimed or
 * reset, since it creates both systems.
 */
using Bramwick.Quest;

namespace HVT;

/// <summary>The daily and weekly missions, which <see cref="PlayerTime"/> resets.</summary>
public sealed class PlayerDailyMission
{
    private MissionSystem m_dailyMission = null!;
    private MissionSystem m_weeklyMission = null!;

    private static DbSet<QuestData> QuestRecords => Player.DbContext.Quests;

    public void Init()
    {
        // Registered before the missions are initialized, so that a quest accepted during
        // Initialize already gets its saved record.
        Player.AddQuestListener(EQuestEvent.QuestAccept, OnAcceptQuest);
        Player.AddQuestListener(EQuestEvent.ConditionValueChanged, OnConditionValueChanged);
        Player.AddQuestListener(EQuestEvent.QuestComplete, OnQuestComplete);
        // Create both objects before calling Initialize: it creates quests, which read the daily and the weekly mission points.
        m_dailyMission = new MissionSystem(GetMissionInfos(EMissionPlace.daily), EMissionPlace.daily);
        m_weeklyMission = new MissionSystem(GetMissionInfos(EMissionPlace.weekly), EMissionPlace.weekly);
        m_dailyMission.Initialize();
        m_weeklyMission.Initialize();
        Player.Time.RegisterDayListener(EChangeTimeType.Day, OnDayChanged);
        Player.Time.RegisterDayListener(EChangeTimeType.Week, OnWeekChanged);
        UpdateAlert();
    }

    public List<MissionInfo> GetMissionInfos(EMissionPlace place) => [.. Table.Mission.Values.Where(row => row.mission_place == place)];

    public MissionSystem? GetMissionSystem(EMissionPlace place) => place switch
    {
        EMissionPlace.daily => m_dailyMission,
        EMissionPlace.weekly => m_weeklyMission,
        _ => null,
    };

    /// <summary>Whether the reward of the mission was claimed.</summary>
    public bool IsCompleted(MissionInfo row) => GetMissionSystem(row.mission_place)!.IsCompleted(row);

    /// <summary>
    /// Finds only active quests. After a claim the old quest is no longer found, because completing
    /// it removes it from the manager.
    /// </summary>
    public Quest? GetMissionOrNull(MissionInfo row) => QuestManager.Instance?.GetQuestOrNull(row.key_number);

    /// <summary>
    /// Reads the saved record, not the quest. A claim leads back to 0, since OnQuestComplete
    /// removes the record.
    /// </summary>
    public long GetQuestValue(int key) => QuestRecords.TryGetValue(key, out var record) ? record.value : 0;

    public DateTime GetRefreshTime(EMissionPlace place) => place switch
    {
        EMissionPlace.daily => PlayerTime.GetNextStartOfDay(ServerTime.UtcNow, 1),
        EMissionPlace.weekly => PlayerTime.GetNextStartOfWeek(ServerTime.UtcNow, 1),
        _ => DateTime.MinValue,
    };

    /// <summary>
    /// Claims and returns the reward of a mission. Returns null if the mission isn't completed, or if the
    /// reward was already claimed.
    /// </summary>
    public async Task<List<ItemData>?> SendRequest_TryCompleteMission(MissionInfo row)
    {
        if (IsCompleted(row))
            return Player.FailWithNull(EPlayerError._AlreadyCompleted);
        if (GetMissionOrNull(row) is not { } quest)
            return Player.FailWithNull(EPlayerError._Unknown);
        // Compares the current value with the target instead of reading IsCompleted, which stays
        // true after a drop. With a target of 5, a value that went from 5 back to 0 is refused
        // here.
        if (!quest.Conditions[0].IsSatisfyCondition)
            return Player.FailWithNull(EPlayerError._ConditionNotCompleted);
        // Removes the quest from the manager and, through OnQuestComplete, its saved record. The
        // quest carries no reward of its own, so the items are added separately below.
        quest.Complete();
        var rewards = row.GetRewards();
        Player.Add(rewards); // must come before Complete, which reads the mission points
        GetMissionSystem(row.mission_place)!.Complete(row);
        // OnQuestComplete already refreshed the alerts, but before the mission was marked as
        // claimed.
        UpdateAlert();
        await Player.DbContext.SaveChanges(false);
        TrackingEventManager.Instance.SendTrackingEventOutgame(
            row.mission_place == EMissionPlace.daily ? OutgameTrackingType.outgame_mission_daily_xx : OutgameTrackingType.outgame_mission_weekly_xx,
            row.key_number.ToString(), 0);
        return rewards;
    }

    public void UpdateAlert()
    {
        var isUnlocked = Player.Unlock.IsContentsUnlocked(EUnlockContent.daily_mission);
        AlertManager.SetAlert(eAlertType.Mission_Daily, isUnlocked && HasClaimableReward(m_dailyMission));
        AlertManager.SetAlert(eAlertType.Mission_Weekly, isUnlocked && HasClaimableReward(m_weeklyMission));

        static bool HasClaimableReward(MissionSystem missionSystem) => !missionSystem.IsAllMissionRewardReceived() && missionSystem.HasMissionToComplete();
    }

    public void OnDayChanged(DateTime now) => ResetMissions(m_dailyMission, now);

    public void OnWeekChanged(DateTime now) => ResetMissions(m_weeklyMission, now);

    public void OnAcceptQuest(Quest quest)
    {
        if (!IsTargetQuest(quest))
            return;
        // An existing record is kept, so accepting the quest again doesn't overwrite its saved
        // progress.
        if (!QuestRecords.ContainsKey(quest.QuestId))
            QuestRecords.Add(new QuestData(quest.QuestId, quest.Conditions[0].CurrentValue));
        UpdateAlert();
    }

    public void OnConditionValueChanged(Quest quest)
    {
        if (!IsTargetQuest(quest))
            return;
        if (QuestRecords.TryGetValue(quest.QuestId, out var record))
            record.value = quest.Conditions[0].CurrentValue;
        UpdateAlert();
    }

    public void OnQuestComplete(Quest quest)
    {
        if (!IsTargetQuest(quest))
            return;
        QuestRecords.Remove(quest.QuestId);
        UpdateAlert();
    }

    /// <summary>
    /// The listeners also get the events of guide missions, whose records are in the same table, so
    /// each listener filters with this first.
    /// </summary>
    public bool IsTargetQuest(Quest quest) => Table.Mission.TryGetValue(quest.QuestId, out var row) && row.mission_place is EMissionPlace.daily or EMissionPlace.weekly;

    private static void ResetMissions(MissionSystem missionSystem, DateTime now)
    {
        missionSystem.Clear(now);
        UiEvents.Raise(UiEvent.DailyMissionChanged);
    }
}
