namespace HVT;

public enum EStageBuffType
{
    magnetic_field = 0,
    mon_hp_up = 1,
    mon_atk_up = 2,
    mon_speed_up = 3,
    trap_atk_up = 4,
    char_xp_down = 5,
    char_sight_down = 6,
    char_skill_buff_up = 7,
    mon_all_up = 8,
    skill_weapon_up = 9,
}

/// <summary>A modifier that makes a whole run harder or easier.</summary>
public sealed class StageBuffInfo : TableInfo<int>
{
    public int key_number;
    public string name = "";
    public EStageBuffType type;
    public int amount; // strength of the effect, in 1/10000
    public int param1; // only for mon_all_up: increase of monster damage, in 1/10000 (amount is the increase of HP)
    public int param2;
    public int param3;
    public string desc = "";
    public string resource_icon = "";
    public int daily_gacha; // weight for the random selection of stage buffs at the start of a run

    public override int Key => key_number;

    public string Name_Localized => LocalizationManager.GetLocalizedString(name);
    public string Desc_Localized => LocalizationManager.GetLocalizedString(desc);

    /// <summary>
    /// Whether the buff has an effect in this stage. Buffs of XP and skills have no effect in stages without XP.
    /// </summary>
    public bool AppliesTo(StageInfo stage) =>
        type is not (EStageBuffType.char_xp_down or EStageBuffType.char_skill_buff_up or EStageBuffType.skill_weapon_up)
        || !stage.GetSpecialRules().Contains(ESpecialRule.no_xp);

    public override void CheckDataValidate()
    {
        if (!string.IsNullOrEmpty(resource_icon))
            CheckSpriteExist("resource_icon", resource_icon);
        CheckLocalizedStringExist("name", name);
        CheckLocalizedStringExist("desc", desc);
    }
}
