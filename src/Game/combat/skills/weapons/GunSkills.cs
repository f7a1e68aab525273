/*
 * Adds a visible gun to the volleys of SkillBase_Shoot. Setup loads the weapon's actor and makes
 * its firePos the launcher's, so projectiles start at the gun; Tick turns the gun to the hero's
 * front, and creating a projectile plays the attack animation. Skill_Shotgun replaces a single
 * shot with a fan of pellets, whereas Skill_Sniper keeps the inherited shot and supplies a target
 * searcher for it.
 */
using System.Numerics;
using Bramwick.ActionTool;
using Bramwick.ActionTool.Data;

namespace HVT;

/// <summary>A long gun that points where the hero looks.</summary>
public abstract class SkillBase_Gun : SkillBase_Shoot
{
    private Actor? _actor;
    private SniperView weapon = null!;

    public override void Setup(SkillInfo info)
    {
        base.Setup(info);
        // The actor is built once. A repeated Setup keeps the existing gun, even if the new row
        // names another res_weapon.
        if (_actor is not null)
            return;
        _actor = new SceneObject("actor", Object).Add<Actor>();
        _actor.InitActorData(ActionToolResourceManager.Instance.LoadActorData(info.res_weapon));
        weapon = _actor.Renderer!.Object.GetInChildren<SniperView>(includeInactive: true)
            ?? throw new InvalidOperationException($"skill {Key}: \"{info.res_weapon}\" has no {nameof(SniperView)}.");
        launcher.firePos = weapon.firePos;
    }

    public override void Tick(float step)
    {
        // The search angle has to follow the hero, and is updated before base.Tick so that the
        // base class works with the current direction. Skills without such a searcher, like the
        // shotgun, skip this.
        if (targetSearcher is TargetSearcher_Angle searcher)
            searcher.front = Hero.Movement.Front;
        weapon.anchor.SetRotationWithFlip(Hero.Movement.Front);
        base.Tick(step);
    }

    protected override int GetProjectileCount() => projCount + ExtraBullets;

    /// <summary>
    /// Runs once per projectile, so a shotgun calls it for every pellet.
    /// </summary>
    protected override void OnProjectileCreate(Projectile projectile) => _actor!.PlayAction("Attack");
}

/// <summary>A fan of pellets.</summary>
public sealed class Skill_Shotgun : SkillBase_Gun
{
    private const float Fan = 90;

    private int projCountPerShot = 1;

    public EMultiShotAngleType AngleType = EMultiShotAngleType.Uniform;

    protected override void OnCreate()
    {
        base.OnCreate();
        hitAffector = Object.GetOrAdd<DamageTargetAffector>();
    }

    protected override void UpdateLevelData(SkillLevelInfo level)
    {
        // attack_value1 counts the shots and attack_value2 the pellets in each. Values of 2 and 5
        // give 10 pellets; one extra bullet adds a whole shot and makes it 15.
        SetDamage(hitAffector, level, EDamageTagFlag.Projectile | EDamageTagFlag.Weapon);
        (projCount, projCountPerShot) = (level.attack_value1, level.attack_value2);
    }

    protected override void FireProjectile(int index)
    {
        // The pellets of a shot leave together, without a wait in between. They bypass CalcEndPos,
        // since their direction depends on the pellet's number and the hero's front, not on a
        // target.
        for (var pellet = 0; pellet < projCountPerShot; pellet++)
        {
            var way = MonsterActionUtil.GetShotDirection(AngleType, Hero.Movement.Front, pellet, projCountPerShot, Fan);
            launcher.Fire(CreateProjectile(), launcher.GetFirePos() + way);
        }
    }
}

/// <summary>One long line through all.</summary>
public sealed class Skill_Sniper : SkillBase_Gun
{
    protected override void OnCreate()
    {
        base.OnCreate();
        var searcher = Object.GetOrAdd<TargetSearcher_Angle>();
        (searcher.angle, searcher.radius) = (90, 12);
        targetSearcher = searcher;
    }

    protected override void UpdateLevelData(SkillLevelInfo level)
    {
        SetDamage(hitAffector, level, EDamageTagFlag.Projectile | EDamageTagFlag.Weapon);
        projCount = level.attack_value1;
        // Only an area affector has a radius to set, in hundredths: 250 gives 2.5. With another
        // kind of hitAffector, attack_value2 is ignored.
        if (hitAffector is DamageRangeAffector blast)
            blast.Radius = level.attack_value2 * 0.01f;
    }
}
