/*
 * Gives the hero a drone that heals him or shoots nails. SkillBase_Drone creates the drone in
 * OnCreate, configures it in Setup and ties it to its user in SetActivator; from then on, Drone
 * moves itself in the physics step. Action calls the subclass's Act at the interval given by Rate
 * until the duration is used up. Subclasses set Rate in OnLevelChanged, so a new level takes
 * effect with the next run of Action.
 */
using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>Floats after whom it helps.</summary>
public sealed class Drone : Component
{
    public SceneObject? firePos;

    public Damageable? Activator { get; set; }

    public Vector2 Offset { get; set; }

    protected override void OnPhysicsStep()
    {
        // Covers 5 % of the remaining way per physics step, so the drone slows down as it gets
        // closer: a distance of 10 shrinks to 9.5, then to 9.025. The speed thus depends on the
        // number of steps per second.
        if (Activator is not null)
            Object.Position += (Activator.Position + Offset - Object.Position) * 0.05f;
    }

    public void LookAt(Vector2 direction) => Object.SetFlipX(direction);
}

/// <summary>Keeps a drone that acts at a steady rate for a while after each cool-down.</summary>
public abstract class SkillBase_Drone : CoolTimeSkill
{
    private float duration = 1;

    public Template drone = null!;
    public Vector2 offset;

    /// <summary>Times a second.</summary>
    protected int Rate { get; set; } = 1;

    protected Drone _drone { get; private set; } = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        _drone = drone.Create(Object).Get<Drone>()!;
    }

    public override void Setup(SkillInfo info)
    {
        base.Setup(info);
        // A duration_time of 0 means no end: the loop in Action then keeps running instead of
        // finishing.
        duration = info.duration_time == 0 ? float.MaxValue : info.duration_time.ToTime();
        _drone.Offset = offset;
        // Moves the drone out of the skill's own hierarchy, which is why OnRemoved has to destroy
        // it explicitly.
        _drone.Object.SetParent(IngameManager.Instance.PlayerParent);
    }

    public override void SetActivator(Damageable user)
    {
        base.SetActivator(user);
        // Has to be tested before Activator is assigned below. Only a drone without an owner jumps
        // to its place; on later calls it glides there from where it is.
        if (_drone.Activator is null)
            _drone.Object.Position = user.Position + offset; // it was made at the origin
        _drone.Activator = user;
    }

    public override void OnRemoved() => ResourceManager.Destroy(_drone.Object);

    protected override IEnumerator Action()
    {
        // Rate has to be above 0, as the interval would otherwise be infinite or negative.
        var interval = 1f / Rate;
        // The time is checked before the wait, so an action can fall after the end: a duration of
        // 1 at a Rate of 2 acts after 0.5, 1 and 1.5 s.
        for (var timer = 0f; duration >= timer;)
        {
            yield return Wait.Seconds(interval);
            timer += interval;
            Act();
        }
    }

    protected abstract void Act();
}

public sealed class Skill_Drone_Heal : SkillBase_Drone
{
    private HealAffector affector = null!;

    public Template healEffect = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        affector = Object.Add<HealAffector>();
        affector.effect = healEffect;
    }

    public override void OnLevelChanged()
    {
        base.OnLevelChanged();
        // For this skill, the level's DamageRate is the share to heal, and attack_value1 is the
        // number of heals per second.
        var level = Info!.GetLevelData(Level);
        (Rate, affector.HealRate) = (level.attack_value1, level.DamageRate);
    }

    protected override void Act()
    {
        affector.Initialize(activator!, this);
        affector.Affect(activator!);
        // The vector leads from the drone to its owner, so it turns towards the one it heals.
        _drone.LookAt(activator!.Position - _drone.Object.Position);
    }
}

public sealed class Skill_Nailgun : SkillBase_Drone
{
    private ProjectileLauncher launcher = null!;
    private DamageTargetAffector affector = null!;
    private TargetSearcher_NearestMonster targetSearcher = null!;

    protected override void OnCreate()
    {
        base.OnCreate();
        affector = Object.Add<DamageTargetAffector>();
        // Searcher and launcher belong to the drone's object, not the skill's, so that nails start
        // at the drone's firePos.
        targetSearcher = _drone.Object.GetOrAdd<TargetSearcher_NearestMonster>();
        launcher = _drone.Object.GetOrAdd<ProjectileLauncher>();
        launcher.firePos = _drone.firePos;
    }

    public override void OnLevelChanged()
    {
        base.OnLevelChanged();
        // attack_value2 is the search radius in hundredths: 350 gives 3.5.
        var level = Info!.GetLevelData(Level);
        (affector.DamageRate, affector.Ailment, affector.DamageTag) = (level.DamageRate, Info.dot_damage, EDamageTagFlag.Projectile);
        (Rate, targetSearcher.Radius) = (level.attack_value1, level.attack_value2 * 0.01f);
    }

    protected override void Act()
    {
        targetSearcher.Search();
        // Without a target this turn is skipped, but Action's timer has advanced all the same, so
        // the shot is not made up for.
        if (targetSearcher.CurrentTargetOrNull is not { } target)
            return;
        var place = target.Position;
        _drone.LookAt(place - _drone.Object.Position);
        var nail = Table.Projectile[Info!.projectile_key].CreateProjectile(launcher.GetFirePos());
        (nail.Shooter, nail.HitAffector) = (activator, affector);
        affector.Initialize(activator!, this);
        launcher.Fire(nail, place);
    }
}
