/*
 * These skills leave the throwing to SkillBase_Shoot and only fill in what differs.
 * UpdateLevelData turns level data into damage, projectile count and sizes, and CalcEndPos gives
 * the end point for each projectile index. Most end points come from an EndPositionGetter, which
 * receives the index and the total count; the boomerang picks a random direction instead. Where
 * OnCreate is overridden, it chooses the affector that deals the damage.
 */
using System.Numerics;

namespace HVT;

/// <summary>Blades that roll away on all sides.</summary>
public sealed class Skill_Saw : SkillBase_Shoot
{
    private readonly EndPositionGetter _posGetter = new();
    private float _life;

    protected override void OnCreate()
    {
        base.OnCreate();
        hitAffector = Object.GetOrAdd<DamageTargetAffector>();
    }

    protected override void UpdateLevelData(SkillLevelInfo level)
    {
        SetDamage(hitAffector, level, EDamageTagFlag.Projectile);
        projCount = level.attack_value1;
        _life = Info!.duration_time.ToTime();
    }

    /// <summary>
    /// The blade is removed when its time is up; _life comes from the skill data without any bonus.
    /// </summary>
    protected override void OnProjectileCreate(Projectile projectile) => (projectile.destroyByTime, projectile.destroyTime) = (true, _life);

    protected override Vector2 CalcEndPos(int index) => Object.Position + _posGetter.GetEndPos(index, projCount);
}

/// <summary>Sticks that fly far and burst where they touch or land.</summary>
public sealed class Skill_Tnt : SkillBase_Shoot
{
    private const float dist = 8;

    private readonly EndPositionGetter _posGetter = new();
    private DamageRangeAffector _blast = null!;

    public Template explodeEffect = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        // The same affector handles touching and landing, so radius, damage and effect need to be
        // set only once.
        hitAffector = endAffector = _blast = Object.GetOrAdd<DamageRangeAffector>();
        _blast.effect = explodeEffect;
    }

    protected override void UpdateLevelData(SkillLevelInfo level)
    {
        SetDamage(_blast, level, EDamageTagFlag.None);
        projCount = level.attack_value1;
        _blast.Radius = level.attack_value2 * 0.01f;
    }

    public override void ApplyRangeIncrement(float value)
    {
        base.ApplyRangeIncrement(value);
        // The bonus goes to the base and also widens the blast.
        _blast.RangeIncrement = value;
    }

    protected override Vector2 CalcEndPos(int index) => Object.Position + _posGetter.GetEndPos(index, projCount) * dist;
}

/// <summary>Rolling things that go through several creatures.</summary>
public class Skill_Macgyver : SkillBase_Shoot
{
    private readonly EndPositionGetter _posGetter = new();

    protected override void OnCreate()
    {
        base.OnCreate();
        hitAffector = Object.GetOrAdd<DamageTargetAffector>();
    }

    protected override void UpdateLevelData(SkillLevelInfo level)
    {
        SetDamage(hitAffector, level, EDamageTagFlag.Projectile);
        projCount = level.attack_value1;
    }

    /// <summary>
    /// Uses the offset at its plain length, whereas Skill_Tnt multiplies it by dist.
    /// </summary>
    protected override Vector2 CalcEndPos(int index) => Object.Position + _posGetter.GetEndPos(index, projCount);
}

/// <summary>The same with splinters of ice.</summary>
public sealed class Skill_IceStatue : Skill_Macgyver;

/// <summary>Out and back, somewhere.</summary>
public sealed class Skill_Boomerang : SkillBase_Shoot
{
    public float proj_dist = 5.4f;

    protected override void UpdateLevelData(SkillLevelInfo level)
    {
        SetDamage(hitAffector, level, EDamageTagFlag.Projectile);
        SetDamage(endAffector, level, EDamageTagFlag.Projectile);
        projCount = level.attack_value1;
        // Hundredths again: 150 scales the projectile to 1.5.
        projScale = level.attack_value2 * 0.01f;
        // Only an area affector has a radius; with another kind, or none, attack_value3 is
        // ignored.
        if (hitAffector is DamageRangeAffector blast)
            blast.Radius = level.attack_value3 * 0.01f;
    }

    /// <summary>
    /// The index plays no part: each boomerang gets its own random direction, so two may fly almost
    /// the same way.
    /// </summary>
    protected override Vector2 CalcEndPos(int index) => Object.Position + PositionGetterBase.RandomDirection() * proj_dist;
}
