using Bramwick.Quest;

namespace HVT;

/// <summary>The guide missions, which introduce new players to the game one step at a time.</summary>
public sealed class PlayerGuideMission
{
    /// <summary>Raised when the next guide mission has started, or when the last one was claimed.</summary>
    public event Action? QuestChanged;

    /// <summary>The current guide mission; null after the last one.</summary>
    public Quest? CurrentQuest { get; private set; }

    private static CommonData Common => Player.DbContext.Common.Entity;

    private static DbSet<QuestData> QuestRecords => Player.DbContext.Quests;

    private static QuestManager Quests => QuestManager.Instance!;

    public void Init()
    {
        Player.AddQuestListener(EQuestEvent.QuestAccept, OnAcceptQuest);
        Player.AddQuestListener(EQuestEvent.ConditionValueChanged, OnConditionValueChanged);
        Player.AddQuestListener(EQuestEvent.QuestComplete, OnQuestComplete);
        StartQuest(Common.guide_mission_order == 0 ? CreateQuestOrNull(GetRowOrNull(1)) : LoadQuestOrNull());
    }

    /// <summary>Restores the current guide mission with its saved progress.</summary>
    public Quest? LoadQuestOrNull()
    {
        if (GetRowOrNull(Common.guide_mission_order) is not { } row)
            return null;
        if (!QuestRecords.TryGetValue(row.key_number, out var record))
            return CreateQuestOrNull(row);
        if (record.completed)
            return CreateQuestOrNull(GetRowOrNull(row.sequence + 1));
        var quest = CreateQuestOrNull(row);
        quest?.Conditions[0].SetValue(record.value, false);
        return quest;
    }

    /// <summary>Claims the reward of the current mission. Returns false if the mission isn't completed.</summary>
    public Task<bool> SendRequest_CompleteCurrentMission() =>
        CurrentQuest is { } quest && quest.IsAllConditionCompleted() ? ClaimReward(quest, sendsTrackingEvent: true) : Task.FromResult(false);

    /// <summary>Cheat for the developer console: claims the reward even if the mission isn't completed.</summary>
    public Task<bool> SendRequest_CompleteCurrentMissionForce() =>
        CurrentQuest is { } quest ? ClaimReward(quest, sendsTrackingEvent: false) : Task.FromResult(false);

    public ItemData GetReward(Quest quest) => new(Table.Item[Table.Mission[quest.QuestId].rewards[0]]);

    public void OnAcceptQuest(Quest quest)
    {
        if (!IsTargetQuest(quest))
            return;
        if (!QuestRecords.ContainsKey(quest.QuestId))
            QuestRecords.Add(new QuestData(quest.QuestId, quest.Conditions[0].CurrentValue));
        Common.guide_mission_order = Table.Mission[quest.QuestId].sequence;
    }

    public void OnConditionValueChanged(Quest quest)
    {
        if (IsTargetQuest(quest) && QuestRecords.TryGetValue(quest.QuestId, out var record))
            record.value = quest.Conditions[0].CurrentValue;
    }

    public void OnQuestComplete(Quest quest)
    {
        if (quest != CurrentQuest)
            return;
        QuestRecords[quest.QuestId].completed = true;
        StartQuest(CreateQuestOrNull(GetRowOrNull(Table.Mission[quest.QuestId].sequence + 1)));
        QuestChanged?.Invoke();
    }

    public bool IsTargetQuest(Quest quest) => Table.Mission.TryGetValue(quest.QuestId, out var row) && row.mission_place == EMissionPlace.guide;

    private async Task<bool> ClaimReward(Quest quest, bool sendsTrackingEvent)
    {
        quest.Complete(); // starts the next mission
        Player.Add([GetReward(quest)]);
        await Player.DbContext.SaveChanges(false);
        if (sendsTrackingEvent)
            TrackingEventManager.Instance.SendTrackingEventOutgame(
                OutgameTrackingType.outgame_guide_complete_xx, quest.QuestId.ToString(), 0);
        return true;
    }

    private void StartQuest(Quest? quest)
    {
        CurrentQuest = quest;
        if (quest is not null)
            Quests.AcceptQuest(quest);
    }

    private static MissionInfo? GetRowOrNull(int sequence) =>
        Table.Mission.Values.FirstOrDefault(row => row.mission_place == EMissionPlace.guide && row.sequence == sequence);

    private static Quest? CreateQuestOrNull(MissionInfo? row) => row is null ? null : Quests.CreateQuestOrNull(row.key_number);
}
