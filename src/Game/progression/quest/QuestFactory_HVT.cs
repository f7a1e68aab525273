using Bramwick.Quest;

namespace HVT;

/// <summary>
/// Creates quests from the mission table. They have no rewards: the player gets those when claiming the mission.
/// </summary>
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
        Enum.IsDefined(row.mission_type) ? new QuestCondition_Default((int)row.mission_type, row.param1, GetInitialProgress(row)) : null;

    public static Reward? CreateRewardOrNull(MissionInfo row) => null;

    /// <summary>
    /// The initial progress: some missions count earlier achievements. Uses only saved values, because other features are not
    /// initialized yet during a login.
    /// </summary>
    private static long GetInitialProgress(MissionInfo row) => (EQuestConditionType)row.mission_type switch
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
