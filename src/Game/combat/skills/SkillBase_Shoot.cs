/*
 * Fires a volley of projectiles over time. Action plays the attack sound, gets the volley's size
 * from GetProjectileCount, then alternates between a wait and FireProjectile, which builds a
 * projectile with CreateProjectile and launches it towards CalcEndPos. Subclasses set the shared
 * fields in UpdateLevelData, which runs on every level change, and override the virtual steps to
 * alter count, aim or setup. Speed and scale increments are read while a projectile is created, so
 * a change has no effect on those already in flight.
 */
using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>Base of skills that fire several projectiles, one after another.</summary>
public abstract class SkillBase_Shoot : CoolTimeSkill, IHasSpeed, IHasRange, IBulletScale
{
    public DamageAffector? hitAffector;
    public DamageAffector? endAffector;
    protected TargetSearcher? targetSearcher;
    protected int projCount = 1;
    protected float projScale; // 0 = use the scale of the projectile's table row
    protected float projInterval = 0.2f; // seconds between projectiles
    protected float rangeIncrement;
    protected float speedIncrement;
    protected float bulletScaleIncrement;

    protected ProjectileLauncher launcher { get; private set; } = null!;

    protected CharacterBase Hero => (CharacterBase)activator!;

    protected override void OnCreate()
    {
        base.OnCreate();
        // Overrides have to call base.OnCreate before they use the launcher, as it doesn't exist
        // until here.
        launcher = Object.Add<ProjectileLauncher>();
    }

    public override void OnLevelChanged()
    {
        base.OnLevelChanged();
        UpdateLevelData(Info!.GetLevelData(Level));
    }

    protected abstract void UpdateLevelData(SkillLevelInfo level);

    protected override IEnumerator Action()
    {
        SoundController.Instance.PlaySoundByKey(Info!.attack_sound);
        // Read once per volley, so a level-up between two shots changes the next volley and not
        // this one.
        var count = GetProjectileCount();
        for (var index = 0; index < count; index++)
        {
            // The wait precedes the shot, so the first projectile is delayed too: three
            // projectiles at 0.2 s leave after 0.2, 0.4 and 0.6 s.
            yield return Wait.Seconds(projInterval);
            FireProjectile(index);
        }
    }

    protected virtual int GetProjectileCount() => projCount;

    /// <summary>Additional projectiles from the hero's stats.</summary>
    protected int ExtraBulletCount => (int)Hero.Status.GetValue(EStat.WeaponAdditionalBullet);

    protected virtual void FireProjectile(int index)
    {
        var projectile = CreateProjectile();
        launcher.Fire(projectile, CalcEndPos(index));
    }

    protected Projectile CreateProjectile()
    {
        var projectile = Table.Projectile[Info!.projectile_key].CreateProjectile(launcher.GetFirePos());
        projectile.Shooter = activator;
        projectile.HitAffector = hitAffector;
        projectile.EndAffector = endAffector;
        if (projScale > 0)
            projectile.Object.LocalScale = new Vector2(projScale);
        // Multiplies whichever scale is in place, from the row or from projScale: a projScale of 2
        // with an increment of 0.5 gives 3.
        projectile.Object.LocalScale *= 1 + bulletScaleIncrement;
        projectile.mover.Speed *= 1 + speedIncrement;
        hitAffector?.Initialize(activator!, this);
        endAffector?.Initialize(activator!, this);
        OnProjectileCreate(projectile);
        return projectile;
    }

    protected virtual void OnProjectileCreate(Projectile projectile) { }

    /// <summary>Returns the position to fire at: the target, or a point in front of the hero.</summary>
    protected virtual Vector2 CalcEndPos(int index)
    {
        targetSearcher?.Search();
        // Without a searcher or a target, the end is the fire position plus the hero's front
        // vector, so the shot goes straight ahead.
        return targetSearcher?.CurrentTargetOrNull?.Position ?? launcher.GetFirePos() + Hero.Movement.Front;
    }

    /// <summary>
    /// Replaces the previous increment instead of adding to it: 0.5 followed by 0.2 leaves a speed
    /// factor of 1.2.
    /// </summary>
    public void ApplySpeedIncrement(float value) => speedIncrement = value;

    public virtual void ApplyRangeIncrement(float value) => rangeIncrement = value;

    public void ApplyScaleIncrement(float value) => bulletScaleIncrement = value;
}
