namespace HVT;

public enum ESkillCategory
{
    none = -1,
    attack = 0,
    buff = 1,
    instant = 2,
}

/// <summary>Who can get a skill: every hero, heroes with a certain weapon, or one hero only.</summary>
public enum ESkillAcquireType
{
    basic = 0,
    weapon = 1,
    character = 2,
}

public enum EBuffType
{
    cooltime_reduction = 0,
    acquire_range = 1,
    get_xp = 2,
    get_gold = 3,
    buff_duration = 4,
    recover_hp_5s = 5,
    max_hp = 6,
    movement_speed = 7,
    bullet_speed = 8,
    attack_range = 9,
    damage_reduction = 10,
    deal_damage = 11,
    critical_damage = 12,
    recover_hp = 13,
    critical_rate = 14,
    none = 15,
}

public enum EInstantBuff
{
    RecoverHp = 0,
    GetGold = 1,
}

/// <summary>Damage-over-time effects of a hit.</summary>
public enum EAilmentType
{
    Fire = 0,
    Spark = 1,
    Poison = 2,
    Dark = 3,
}

/// <summary>A skill that the hero can learn during a run.</summary>
public sealed class SkillInfo : TableInfo<int>
{
    public int key_number;
    public string skill_name = "";
    public int level1; // key of the data for level 1 in the skill level table; 0 = the skill doesn't have this level
    public int level2;
    public int level3;
    public int level4;
    public int level5;
    public ESkillCategory skill_type;
    public ESkillAcquireType acquire_type;
    public int group; // above 0 = only one skill of the group is available per run
    public int acquire_key; // for weapon skills: equip_group of the weapon that grants the skill
    public int character;
    public int appear_formula; // above 0 = evolved skill, offered only if this formula is met
    public int gacha_rate; // weight for the random selection of offered skills
    public string res_image = "";
    public string res = ""; // template of an attack skill
    public string res_weapon = "";
    public string res_weapon2 = "";
    public EBuffType buff_type;
    public int buff_basic; // buff strength at level 1, in 1/10000; for instant gold, the amount of gold
    public int buff_upgrade; // added to buff_basic per level above 1
    public int knockback; // hundredths of a world unit
    public int cool_time; // milliseconds; 0 = fires once
    public int duration_time; // milliseconds
    public int projectile_key;
    public int attack_sound;
    public EAilmentType? dot_damage;

    public override int Key => key_number;

    public string Name_Localized => LocalizationManager.GetLocalizedString(skill_name);
    public bool IsUpgradeSkill => appear_formula > 0;

    /// <summary>Whether this is a weapon skill. For evolved skills, acquire_type of the original skill counts.</summary>
    public bool IsWeaponSkill => (IsUpgradeSkill ? Table.Skill[Table.SkillFormula[appear_formula].skill1] : this).acquire_type == ESkillAcquireType.weapon;

    public SkillLevelInfo GetLevelData(int level) => Table.SkillLevel[level switch
    {
        1 => level1,
        2 => level2,
        3 => level3,
        4 => level4,
        5 => level5,
        _ => 0,
    }];

    /// <summary>Duration in seconds. Unlimited if <see cref="duration_time"/> is 0.</summary>
    public float GetDuration(float increment) => duration_time == 0 ? float.MaxValue : (1 + increment) * duration_time.ToTime();

    public int GetBuffValue(int level) => buff_basic + (level - 1) * buff_upgrade;

    public StatModifyData GetBuffType(int level)
    {
        var (stat, type) = buff_type switch
        {
            EBuffType.cooltime_reduction => (EStat.CooltimeReduction, EModifierType.Flat),
            EBuffType.acquire_range => (EStat.IncAcquireRange, EModifierType.Flat),
            EBuffType.get_xp => (EStat.IncXp, EModifierType.Flat),
            EBuffType.get_gold => (EStat.IncGold, EModifierType.Flat),
            EBuffType.buff_duration => (EStat.IncBuffDuration, EModifierType.Flat),
            EBuffType.recover_hp_5s => (EStat.RegenHp_main, EModifierType.Flat),
            EBuffType.max_hp => (EStat.MaxHp, EModifierType.PercendAdd),
            EBuffType.movement_speed => (EStat.MoveSpeed, EModifierType.PercendAdd),
            EBuffType.bullet_speed => (EStat.IncBulletSpeed, EModifierType.Flat),
            EBuffType.attack_range => (EStat.IncAttackRange, EModifierType.Flat),
            EBuffType.damage_reduction => (EStat.DamageReduction, EModifierType.Flat),
            EBuffType.deal_damage => (EStat.Damage, EModifierType.PercendAdd),
            EBuffType.critical_damage => (EStat.CritDamage, EModifierType.Flat),
            EBuffType.critical_rate => (EStat.CritChance, EModifierType.Flat),
            _ => throw new InvalidOperationException($"Skill {key_number}: buff_type {buff_type} changes no stat."),
        };
        return new StatModifyData(stat, type, GetBuffValue(level).ToRate());
    }

    /// <summary>Returns -1, which is no enum member, if the skill has no instant effect.</summary>
    public EInstantBuff GetInstantBuff() => buff_type switch
    {
        EBuffType.get_gold => EInstantBuff.GetGold,
        EBuffType.recover_hp => EInstantBuff.RecoverHp,
        _ => (EInstantBuff)(-1),
    };

    public override void CheckDataValidate()
    {
        CheckOptionalKey(Table.Sound, "attack_sound", attack_sound);
        CheckLocalizedStringExist("skill_name", skill_name);
        CheckOptionalKey(Table.SkillLevel, "level1", level1);
        CheckOptionalKey(Table.SkillLevel, "level2", level2);
        CheckOptionalKey(Table.SkillLevel, "level3", level3);
        CheckOptionalKey(Table.SkillLevel, "level4", level4);
        CheckOptionalKey(Table.SkillLevel, "level5", level5);
        CheckOptionalKey(Table.Projectile, "projectile_key", projectile_key);
        CheckOptionalKey(Table.SkillFormula, "appear_formula", appear_formula);
        CheckSpriteExist("res_image", res_image);
        if (!string.IsNullOrEmpty(res))
            CheckResourceExist(EResourceKind.Template, "res", res);
    }
}
