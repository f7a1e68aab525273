namespace HVT;

public enum EMonsterType
{
    Normal = 0,
    Elite = 1,
    Boss = 2,
    Wall = 3,
    Block = 4,
    Obstacle = 5,
}

public enum EMonsterSize
{
    S = 0,
    L = 1,
}

public enum EAttackType
{
    melee = 0,
    range = 1,
    none = 2,
}

/// <summary>A monster. Stats grow by level_hp and level_dmg per level above 1.</summary>
public sealed class MonsterInfo : TableInfo<int>
{
    public int key_number;
    public EMonsterType type;
    public EMonsterSize size;
    public string name = "";
    public string desc = "";
    public string resource_path = ""; // text asset that describes the actor
    public int hp;
    public int dmg;
    public int move_speed; // hundredths of a world unit per second
    public int level_hp;
    public int level_dmg;
    public EAttackType attack_type;
    public int attack_speed; // milliseconds between attacks
    public int attack_range; // hundredths of a world unit
    public int range_skill; // monster skill used as the ranged attack
    public int skill_group; // 0 = no skills
    public int drop_key; // drop group rolled on death; 0 = no drops
    public int critical_rate; // in 1/10000, like the next two fields
    public int critical_dmg;
    public int armor;
    public int die_sound;
    public int hit_sound;

    public override int Key => key_number;

    public string Localized_Name => LocalizationManager.GetLocalizedString(name);
    public string Localized_Desc => LocalizationManager.GetLocalizedString(desc);

    public override void CheckDataValidate()
    {
        CheckResourceExist(EResourceKind.Text, "resource_path", resource_path);
        CheckOptionalKey(Table.MonsterSkillGroup, "skill_group", skill_group);
        CheckOptionalKey(Table.ItemDrop, "drop_key", drop_key);
        if (attack_type == EAttackType.range)
        {
            CheckNumberPositive("range_skill", range_skill);
            CheckKeyExist(Table.MonsterSkill.ContainsKey(range_skill), "range_skill", range_skill);
        }
        CheckOptionalKey(Table.Sound, "die_sound", die_sound);
        CheckOptionalKey(Table.Sound, "hit_sound", hit_sound);
        CheckLocalizedStringExist("name", name);
        CheckLocalizedStringExist("desc", desc);
    }
}
