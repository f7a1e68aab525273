using Bramwick.Quest;

namespace HVT;

/// <summary>Makes a quest of a mission's row. Its reward is granted by whoever completes it.</summary>
public sealed class QuestFactory_HVT : QuestFactory
{
    public override Quest? GenerateQuestOrNull(int questId)
    {
        if (!Table.Mission.TryGetValue(questId, out var row) || CreateConditionOrNull(row) is not { } condition)
            return null;
        var quest = new Quest { QuestId = questId };
        quest.Initialize([condition], [CreateRewardOrNull(row)]);
        return quest;
    }

    public static QuestCondition? CreateConditionOrNull(MissionInfo row) =>
        Enum.IsDefined(row.mission_type) ? new QuestCondition_Default((int)row.mission_type, row.param1, StartValue(row)) : null;

    public static Reward? CreateRewardOrNull(MissionInfo row) => null;

    /// <summary>What was achieved before counts. Read from the save: at a login this comes before the features that own it are set up.</summary>
    private static long StartValue(MissionInfo row) => (EQuestConditionType)row.mission_type switch
    {
        EQuestConditionType.mission_point_daily => Player.DailyMission.GetMissionSystem(EMissionPlace.daily)!.MissionPoint,
        EQuestConditionType.mission_point_weekly => Player.DailyMission.GetMissionSystem(EMissionPlace.weekly)!.MissionPoint,
        EQuestConditionType.login => row.param1,
        EQuestConditionType.achieve_main_stage => Player.Stage.GetHighestClearedStageKey(),
        EQuestConditionType.achieve_user_level => Player.OutgamePlayer.Level,
        EQuestConditionType.achieve_survival_stage => Player.Challenge_Survival.CompletedStep,
        EQuestConditionType.achieve_talent_level => Player.Camp_Growth.GetAllLearnedLevel(),
        EQuestConditionType.achieve_equip_level => Player.DbContext.Common.Entity.highest_equip_level,
        _ => 0,
    };
}
