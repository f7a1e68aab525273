using System.Collections;

namespace HVT;

/// <summary>Fires volleys at regular intervals.</summary>
public class MonsterSkill_MultiShot : MonsterSkillBase_Shot
{
    private const int DefaultMilliseconds = 500; // default for table rows without duration or interval

    protected override void Configure(MonsterSkillInfo row)
    {
        base.Configure(row);
        if (row.duration_time == 0 || row.attack_speed == 0)
            row.duration_time = row.attack_speed = DefaultMilliseconds;
        action_multiShot.deg = row.GetRange(Level);
        action_multiShot.projectileCountPerShot = row.param1;
        action_multiShot.interval = row.attack_speed.ToTime();
        action_multiShot.projCount = row.duration_time / row.attack_speed;
    }
}

/// <summary>Fires guided missiles, as defined by the projectile type in the table row.</summary>
public sealed class MonsterSkill_MultiGuidedMissile : MonsterSkill_MultiShot;

/// <summary>Fires bouncing projectiles, as defined by the projectile type in the table row.</summary>
public sealed class MonsterSkill_MultiShotBounce : MonsterSkill_MultiShot;

/// <summary>Throws projectiles one by one. The monster can already walk again while it throws the last ones.</summary>
public sealed class MonsterSkill_ThrowNormalGuidedSlow : MonsterSkillBase_Shot
{
    protected override void Configure(MonsterSkillInfo row)
    {
        base.Configure(row);
        PlayAnimationPerAttack = false;
        (action_multiShot.deg, action_multiShot.projectileCountPerShot) = (0, 1);
        (action_multiShot.interval, action_multiShot.projCount) = (row.param2.ToTime(), row.param1);
    }
}

/// <summary>Throws a volley of projectiles that return to the monster.</summary>
public sealed class MonsterSkill_AttackNormalThrowReturn : MonsterSkillBase_Shot
{
    protected override void Configure(MonsterSkillInfo row)
    {
        base.Configure(row);
        PlayAnimationPerAttack = false;
        (action_multiShot.deg, action_multiShot.projectileCountPerShot) = (row.GetRange(Level), row.param1);
    }
}

/// <summary>Fires missiles toward the hero. They land in a circle around a point at a fixed distance from the monster.</summary>
public sealed class MonsterSkill_MultiMissile : MonsterSkillBase
{
    private readonly MonsterAction_MultiMissile action_multiMissile = new();
    private float m_range;
    private float m_radius;
    private MonsterSkillPhases _phases = null!;

    protected override void Configure(MonsterSkillInfo row)
    {
        (m_range, m_radius) = (row.GetRange(Level) * 0.01f, row.param2 * 0.01f);
        var blast = Affector<DamageRangeAffector>(EDamageTagFlag.Projectile);
        blast.Radius = row.param3 * 0.01f;
        action_multiMissile.affector = blast;
        action_multiMissile.launcher = Object.GetOrAdd<ProjectileLauncher>();
        action_multiMissile.projectileCountPerShot = row.param1;
        action_multiMissile.Setup(row.res_projectile);
    }

    public override void SetActivator(Damageable user)
    {
        base.SetActivator(user);
        var fixedPhases = MonsterSkillPhases.CreateWithFixedDurations(new(0), new(0), new(0, Attack));
        _phases = CreatePhases("multishot", "attack", fixedPhases, Attack);
    }

    public void Attack() => action_multiMissile.Shot(Monster);

    protected override IEnumerator Action()
    {
        yield return Wait.Seconds(_phases.Start.PlayAnim(activator!));
        var offset = Player.Position - Monster.Position;
        action_multiMissile.SetTarget(Monster.Position + Util.NormalizeOrZero(offset) * m_range, m_radius);
        yield return Wait.Seconds(_phases.Middle.PlayAnim(activator!));
        yield return Wait.Seconds(_phases.End.PlayAnim(activator!));
    }
}

/// <summary>Creates projectiles that orbit the monster until it dies.</summary>
public sealed class MonsterSkill_SpinObject : MonsterSkillBase_OneAnimationOneEvent
{
    private readonly MonsterAction_SpinProjectile action_spinProjectile = new();

    public override string AnimationName => "spin_object";

    protected override void Configure(MonsterSkillInfo row)
    {
        action_spinProjectile.affector = Affector<DamageTargetAffector>(EDamageTagFlag.Projectile);
        (action_spinProjectile.projKey, action_spinProjectile.projCount) = (row.res_projectile, row.param1);
        action_spinProjectile.range = row.GetRange(Level) * 0.01f;
        // For this skill, duration_time is in seconds. For all others, it is in milliseconds.
        action_spinProjectile.duration = row.duration_time > 0 ? row.duration_time : float.MaxValue;
    }

    public override void Attack() => action_spinProjectile.Activate(Monster);

    public override void OnRemoved() => action_spinProjectile.DestroyAllProjectiles();
}
