namespace HVT;

public enum EUpgradeAbility
{
    ability_hp = 0,
    ability_damage = 1,
    ability_damage_inc = 2,
    ability_skillrange = 3,
    ability_cooltime = 4,
    ability_crit_rate = 5,
    skill_unlock = 6,
}

/// <summary>An ability that a hero gains at a certain level or rank.</summary>
public sealed class CharacterUpgradeInfo : TableInfo<int>
{
    public int key_number;
    public int character_key;
    public string category = ""; // "level" or "rank": which of the next two fields applies
    public int level;
    public int rank;
    public string type = ""; // "unlock_skill" = listed among the hero's skills
    public string target = ""; // "all" = applies to every hero
    public EUpgradeAbility ability;
    public int amount; // depends on ability: HP or damage points, a skill key, otherwise in 1/10000
    public string icon = "";
    public string name = "";

    public override int Key => key_number;

    public string Localized_Name => LocalizationManager.GetLocalizedString(name);

    public bool IsGlobal => target == "all";

    public string GetLocalized_Desc() => ability switch
    {
        EUpgradeAbility.ability_hp => FormatDescription("character_upgrade_ability_hp", amount),
        EUpgradeAbility.ability_damage => FormatDescription("character_upgrade_ability_damage", amount),
        EUpgradeAbility.ability_damage_inc => FormatDescription("character_upgrade_ability_damage_inc", amount * 0.0001f),
        EUpgradeAbility.ability_skillrange => FormatDescription("character_upgrade_ability_skillrange", amount * 0.0001f),
        EUpgradeAbility.ability_cooltime => FormatDescription("character_upgrade_ability_cooltime", amount * 0.0001f),
        EUpgradeAbility.ability_crit_rate => FormatDescription("character_upgrade_ability_crit_rate", amount * 0.0001f),
        EUpgradeAbility.skill_unlock => GetSkillDescription(Table.Skill[amount]),
        _ => "",
    };

    /// <summary>
    /// Returns the description of the basic skill in the same group, which has the same effect. The hero's own skill only has
    /// flavor text at level 1.
    /// </summary>
    private static string GetSkillDescription(SkillInfo skill)
    {
        var basicSkill = skill.group > 0 ? Table.Skill.Values.First(it => it.group == skill.group && it.acquire_type == ESkillAcquireType.basic) : skill;
        return basicSkill.GetLevelData(1).Desc_Localized;
    }

    private static string FormatDescription(string textKey, object value) => LocalizationManager.Format(textKey, value);

    public override void CheckDataValidate()
    {
        if (!string.IsNullOrEmpty(icon))
            CheckSpriteExist("icon", icon);
        if (ability == EUpgradeAbility.skill_unlock)
            CheckKeyExist(Table.Skill.ContainsKey(amount), "amount", amount);
        CheckLocalizedStringExist("name", name);
    }
}
