/*
 * Each use spawns projCount projectiles on a circle around the activator, and each of them lives
 * for the current duration. OnLevelChanged and the two Apply methods only store or forward
 * numbers; Action copies them into every new projectile and its DefenceStatueMove. All projectiles
 * share one damage affector, and _projectiles holds them as a group, so that they can be resized
 * or destroyed together.
 */
using System.Collections;

namespace HVT;

/// <summary>Creates projectiles that orbit the hero.</summary>
public sealed class Skill_DefenceStatue : CoolTimeSkill, IHasDuration, IHasRange
{
    private readonly OrbitingProjectiles _projectiles = new();
    private DamageTargetAffector affector = null!;
    private float duration;
    private int projCount = 1;
    private int projSpeed;
    private float radius;
    private float rangeInc;

    private float Radius => radius * (1 + rangeInc);

    protected override void OnCreate()
    {
        base.OnCreate();
        affector = Object.GetOrAdd<DamageTargetAffector>();
    }

    public override void Setup(SkillInfo info)
    {
        base.Setup(info);
        // Action reads duration, so it needs a value even if no duration bonus is ever applied.
        ApplyDurationIncrement(0);
    }

    public override void OnLevelChanged()
    {
        base.OnLevelChanged();
        var level = Info!.GetLevelData(Level);
        affector.Setup(Info, level, EDamageTagFlag.Projectile);
        (projCount, projSpeed, radius) = (level.attack_value1, level.attack_value2, level.attack_value3 * 0.01f);
        // Projectiles of the old level go away here, and the next Action builds a new ring with
        // the new numbers.
        _projectiles.DestroyAll();
    }

    public void ApplyDurationIncrement(float value) => duration = Info!.GetDuration(value);

    /// <summary>Applies a range bonus. Existing projectiles also move to the new radius, because some of them orbit forever.</summary>
    public void ApplyRangeIncrement(float value)
    {
        rangeInc = value;
        _projectiles.SetRadius(Radius);
    }

    public override void OnRemoved() => _projectiles.DestroyAll();

    protected override IEnumerator Action()
    {
        affector.Initialize(activator!, this);
        for (var i = 0; i < projCount; i++)
        {
            var projectile = Table.Projectile[Info!.projectile_key].CreateProjectile(activator!.Position);
            (projectile.Shooter, projectile.HitAffector, projectile.destroyTime) = (activator, affector, duration);
            _projectiles.Add(projectile);
            var mover = (DefenceStatueMove)projectile.mover;
            (mover.Center, mover.Speed, mover.Radius) = (activator, projSpeed, Radius);
            // Spreads the ring evenly: with projCount 3 the angles are 0, 120 and 240 degrees.
            mover.SetPosition(i * 360f / projCount);
        }
        yield break;
    }
}
