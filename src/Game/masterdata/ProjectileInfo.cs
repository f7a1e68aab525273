namespace HVT;

public enum EProjectileType
{
    proj_linear = 0,
    proj_return = 1,
    proj_destination = 2,
    proj_spin = 3,
    proj_linear_reflect = 4,
    proj_linear_reflect_mon = 5,
    proj_linear_reflect_diagonal = 6,
    proj_guided = 7,
    dot = 8,
    trigger_mine = 9,
    trigger_thorn = 10,
}

/// <summary>The side that a projectile belongs to.</summary>
public enum EAlignment
{
    monster = 0,
    player = 1,
}

/// <summary>A projectile, or an area or trap that a skill places.</summary>
public sealed partial class ProjectileInfo : TableInfo<int>
{
    public int key_number;
    public EProjectileType type;
    public EAlignment alignment;
    public string resource_path = "";
    public int shoot_sound;
    public int hit_sound;
    // In hundredths of a world unit per second. For proj_spin: degrees per second. For proj_return: the distance to the
    // turning point, in hundredths of a world unit.
    public int speed;
    public int scale; // percent
    public bool rotate_forward;
    public int pierce; // number of targets to pass through; -1 = unlimited
    public bool destroy_hit_wall;
    public int destroy_bounce; // max. number of bounces; 0 = unlimited
    public string eff_path = "";
    public int attack_interval; // milliseconds between damage ticks; only for damage areas (type dot)
    public bool global; // for damage areas (type dot): true = stays in place, false = follows the caster
    public int lifetime; // milliseconds
    public int trigger_time; // traps: milliseconds until the trap triggers by itself

    public override int Key => key_number;

    public override void CheckDataValidate()
    {
        CheckResourceExist(EResourceKind.Template, "resource_path", resource_path);
        CheckOptionalKey(Table.Sound, "shoot_sound", shoot_sound);
        CheckOptionalKey(Table.Sound, "hit_sound", hit_sound);
    }
}
