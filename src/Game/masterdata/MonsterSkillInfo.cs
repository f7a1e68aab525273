namespace HVT;

public enum EMonsterSkillType
{
    sky_attack = 0,
    jump_attack_splash_damage = 1,
    hide_and_attack = 2,
    multi_shot_bounce = 3,
    throw_normal_guided_slow = 4,
    multi_shot = 5,
    multi_missile = 6,
    multi_guided_missile = 7,
    rush_multi = 8,
    rush_multi_direct = 9,
    summon_monsters = 10,
    summon_monster_once = 11,
    summon_traps = 12,
    spin_object = 13,
    attack_normal_throw_return = 14,
    attack_splash_drop = 15,
    attack_mine_splash = 16,
    summon_thorn = 17,
    move_poison_area = 18,
    poison_area = 19,
    explosion_area = 20,
    flame = 21,
}

/// <summary>A monster skill. The meaning of the range and the parameters depends on the type.</summary>
public sealed class MonsterSkillInfo : TableInfo<int>
{
    public int key_number;
    public string name = "";
    public string desc = "";
    public string trigger = ""; // "dead" = on death, "touch" = on contact, otherwise an active skill
    public EMonsterSkillType monster_skill_type;
    public int dmg_percent; // in 1/10000 of the monster's damage
    public int range; // hundredths of a world unit; for volleys of projectiles, the spread in degrees
    public int cool_time; // milliseconds; 0 = used once
    public int duration_time; // milliseconds
    public int attack_speed; // delay in milliseconds: between two shots, or before an explosion or summon
    public int level_dmg; // added to dmg_percent per level above 1
    public int level_range; // added to range per level above 1
    public int param1;
    public int param2;
    public int param3;
    public int param4;
    public int param5;
    public int attack_sound;
    public int res_projectile;
    public string res_dmg_eff = ""; // template of the damage effect
    public string res_1 = ""; // template of an additional effect, e.g. a target marker
    public string animation_name_override = ""; // comma-separated; the names replace the default ones by index

    public override int Key => key_number;

    public float GetDamageRate(int level) => (dmg_percent + (level - 1) * level_dmg).ToRate();

    /// <summary>Returns the range at this skill level, in the same unit as <see cref="range"/>.</summary>
    public int GetRange(int level) => range + (level - 1) * level_range;

    /// <summary>
    /// Returns the name at this index of <see cref="animation_name_override"/>, or the default name if there is none.
    /// </summary>
    public string ChangeAnimationNameIfOverride(string defaultName, int index) =>
        animation_name_override.Length > 0 && animation_name_override.Split(',') is var names && index < names.Length ? names[index] : defaultName;

    private bool UsesProjectile => monster_skill_type is EMonsterSkillType.multi_shot_bounce
        or EMonsterSkillType.multi_shot or EMonsterSkillType.throw_normal_guided_slow or EMonsterSkillType.multi_missile
        or EMonsterSkillType.multi_guided_missile or EMonsterSkillType.attack_normal_throw_return
        or EMonsterSkillType.spin_object or EMonsterSkillType.attack_splash_drop or EMonsterSkillType.attack_mine_splash
        or EMonsterSkillType.move_poison_area or EMonsterSkillType.flame or EMonsterSkillType.poison_area
        or EMonsterSkillType.summon_thorn;

    public override void CheckDataValidate()
    {
        if (UsesProjectile)
        {
            CheckNumberPositive("res_projectile", res_projectile);
            CheckKeyExist(Table.Projectile.ContainsKey(res_projectile), "res_projectile", res_projectile);
        }
        if (monster_skill_type is EMonsterSkillType.multi_missile or EMonsterSkillType.explosion_area)
        {
            CheckNull("res_dmg_eff", res_dmg_eff);
            CheckResourceExist(EResourceKind.Template, "res_dmg_eff", res_dmg_eff);
        }
        if (monster_skill_type is EMonsterSkillType.sky_attack or EMonsterSkillType.rush_multi)
        {
            CheckNull("res_1", res_1);
            CheckResourceExist(EResourceKind.Template, "res_1", res_1);
        }
    }
}
