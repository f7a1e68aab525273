namespace HVT;

/// <summary>What kind of hit it is; stats of both sides ask for it.</summary>
[Flags]
public enum EDamageTagFlag
{
    None = 0,
    Projectile = 1,
    Magnet = 2,
    Weapon = 4,
}

/// <summary>A hit before it lands.</summary>
public readonly struct SkillDamageData(float damageRate, EAilmentType? ailment = null, object? source = null, EDamageTagFlag damageTag = EDamageTagFlag.None)
{
    /// <summary>Against the attacker's damage; each second, for what hurts all the time.</summary>
    public readonly float damageRate = damageRate;
    public readonly EAilmentType? ailment = ailment;

    /// <summary>The hero's skill that struck, else null.</summary>
    public readonly object? source = source;
    public readonly EDamageTagFlag damageTag = damageTag;
}

/// <summary>One tick of an ailment.</summary>
public readonly struct AttackData(float tick, int damage, object? source = null)
{
    public readonly float tick = tick; // seconds
    public readonly int damage = damage; // each second
    public readonly object? source = source; // for the records only
}

/// <summary>What one hit did.</summary>
public struct AttackResultData
{
    public Damageable? attacker;
    public Damageable defencer;
    public float tick;
    public float damage; // before rounding
    public float damageRate;
    public int finalDamage;
    public int realDamage; // no more than the defender had left
    public bool crit;
    public bool kill;
    public float overKillDamage;
    public float prevHp;
    public object? source;

    public readonly float leftHp => prevHp - realDamage;
}
