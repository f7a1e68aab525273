namespace HVT;

public enum EMissionPlace
{
    daily = 0,
    weekly = 1,
    guide = 2,
}

/// <summary>Mission goals, named as in the mission table.</summary>
public enum EQuestConditionGenerateType
{
    mission_point_daily = EQuestConditionType.mission_point_daily,
    mission_point_weekly = EQuestConditionType.mission_point_weekly,
    login = EQuestConditionType.login,
    patrol = EQuestConditionType.patrol,
    patrol_boost = EQuestConditionType.patrol_boost,
    open_acc_box = EQuestConditionType.open_acc_box,
    play_stage = EQuestConditionType.play_stage,
    buy_daily_shop = EQuestConditionType.buy_daily_shop,
    levelup_acc = EQuestConditionType.levelup_acc,
    acquire_energy = EQuestConditionType.acquire_energy,
    buy_iap = EQuestConditionType.buy_iap,
    upgrade_talent = EQuestConditionType.upgrade_talent,
    watch_ad = EQuestConditionType.watch_ad,
    achieve_main_stage = EQuestConditionType.achieve_main_stage,
    achieve_user_level = EQuestConditionType.achieve_user_level,
    achieve_survival_stage = EQuestConditionType.achieve_survival_stage,
    achieve_talent_level = EQuestConditionType.achieve_talent_level,
    achieve_equip_level = EQuestConditionType.achieve_equip_level,
}

/// <summary>The screen that a mission's "Go" button opens.</summary>
public enum eUiMoveType
{
    none = 0,
    openui_patrol = 1,
    openui_world = 2,
    openui_shop_acc = 3,
    openui_shop_daily = 4,
    openui_shop_special = 5,
    openui_equipment = 6,
    openui_energy = 7,
    openui_challenge_bossRaid = 8,
    openui_challenge_survival = 9,
    openui_myroom = 10,
}

/// <summary>A mission. Its key is also its quest id.</summary>
public sealed class MissionInfo : TableInfo<int>
{
    public int key_number;
    public string mission_desc = ""; // localization key; {0} is the target value
    public EMissionPlace mission_place;
    public int parent; // 0 = a normal mission; above 0 = a reward for collected mission points
    public int sequence; // position in the chain of guide missions, starting at 1
    public EQuestConditionGenerateType mission_type;
    public int param1; // target value: a count, stage key, level or number of points
    public int param2;
    public int param3;
    public int param4;
    public eUiMoveType? move_type;
    public int[] rewards = []; // item keys; exactly one for guide missions

    public override int Key => key_number;

    public string MissionDesc_Localized => LocalizationManager.GetLocalizedString(mission_desc);

    public List<ItemData> GetRewards() => ItemInfo.GetRewards(rewards);

    public override void CheckDataValidate()
    {
        CheckLocalizedStringExist("mission_desc", mission_desc);
        if (mission_place == EMissionPlace.guide)
            CheckNumberCompare("rewards", rewards.Length, 1, ENumberCompare.Equal);
    }
}
