namespace HVT;

/// <summary>Categories of a hit. Some stats only change the damage of one category.</summary>
[Flags]
public enum EDamageTagFlag
{
    None = 0,
    Projectile = 1,
    Magnet = 2,
    Weapon = 4,
}

/// <summary>Describes a hit before its damage is calculated.</summary>
public readonly struct SkillDamageData(float damageRate, EAilmentType? ailment = null, object? source = null, EDamageTagFlag damageTag = EDamageTagFlag.None)
{
    /// <summary>Multiplied by the attacker's damage stat. For continuous damage, this is the damage per second.</summary>
    public readonly float damageRate = damageRate;
    public readonly EAilmentType? ailment = ailment;

    /// <summary>The <see cref="Skill"/> that hit, or null.</summary>
    public readonly object? source = source;
    public readonly EDamageTagFlag damageTag = damageTag;
}

/// <summary>An ailment's damage at regular intervals (ticks): <see cref="damage"/> multiplied by <see cref="tick"/>.</summary>
public readonly struct AttackData(float tick, int damage, object? source = null)
{
    public readonly float tick = tick; // seconds between two ticks
    public readonly int damage = damage; // damage per second
    public readonly object? source = source; // the skill that caused the ailment; for statistics only
}

/// <summary>The result of a hit.</summary>
public struct AttackResultData
{
    public Damageable? attacker;
    public Damageable defencer;
    public float tick;
    public float damage; // damage before rounding
    public float damageRate;
    public int finalDamage;
    public int realDamage; // health that the target has lost
    public bool crit;
    public bool kill;
    public float overKillDamage;
    public float prevHp;
    public object? source;

    public readonly float leftHp => prevHp - realDamage;
}
