/*
 * Turns a player action into a quest condition input, made of the condition type as an int, the
 * add or set mode, and a number, and passes it to the quest manager. Add and Set differ only in
 * that mode, and nothing is stored here.
 */
using Bramwick.Quest;

namespace HVT;

/// <summary>The actions and achievements that missions can require.</summary>
public enum EQuestConditionType
{
    mission_point_daily = 0,
    mission_point_weekly = 1,
    login = 2,
    patrol = 3,
    patrol_boost = 4,
    open_acc_box = 5,
    play_stage = 6,
    buy_daily_shop = 7,
    levelup_acc = 8,
    acquire_energy = 9,
    buy_iap = 10,
    upgrade_talent = 11,
    watch_ad = 12,
    achieve_main_stage = 13,
    achieve_user_level = 14,
    achieve_survival_stage = 15,
    achieve_talent_level = 16,
    achieve_equip_level = 17,
}

/// <summary>Reports the player's actions and achievements to the active missions.</summary>
public static class QuestProgress
{
    public static void Add(EQuestConditionType type, long amount = 1) => Report(type, EInputType.Add, amount);

    public static void Set(EQuestConditionType type, long value) => Report(type, EInputType.Set, value);

    /// <summary>
    /// Without a quest manager instance the report is dropped silently, and it isn't repeated
    /// later.
    /// </summary>
    private static void Report(EQuestConditionType type, EInputType input, long value) =>
        QuestManager.Instance?.UpdateQuestProgress(new QuestConditionInput_Default((int)type, input, value));
}
