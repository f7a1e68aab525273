/*
 * Provides the timing and aiming of volleys, and a damage area that stays with the hero. In a
 * shooting skill, OnLevelChanged passes the level's row to UpdateLevelData; Action later reads the
 * resulting fields and fires shot by shot through CreateProjectile and CalcEndPos. The ground
 * skill has no such cycle: Tick moves its area, while level and range changes resize it.
 * EndPositionGetter is a helper with a state of its own, which turns a shot's index into a
 * direction on a circle.
 */
using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>Fires a volley, one shot after the other. Each weapon says how many, where to and what they do.</summary>
public abstract class SkillBase_Shoot : CoolTimeSkill, IHasSpeed, IHasRange, IBulletScale
{
    public DamageAffector? hitAffector;
    public DamageAffector? endAffector;
    protected TargetSearcher? targetSearcher;
    protected int projCount = 1;
    protected float projScale; // 0: as the projectile's row says
    protected float projInterval = 0.2f; // seconds
    protected float rangeIncrement;
    protected float speedIncrement;
    protected float bulletScaleIncrement;

    protected ProjectileLauncher launcher { get; private set; } = null!;

    protected CharacterBase Hero => (CharacterBase)activator!;

    protected override void OnCreate()
    {
        base.OnCreate();
        launcher = Object.Add<ProjectileLauncher>();
    }

    public override void OnLevelChanged()
    {
        base.OnLevelChanged();
        UpdateLevelData(Info!.GetLevelData(Level));
    }

    protected abstract void UpdateLevelData(SkillLevelInfo level);

    /// <summary>
    /// Copies the level's damage values into an affector. A null affector is skipped, so skills can
    /// pass an optional one without a check. The rate comes from the level, but the ailment comes
    /// from the skill's row and is the same at every level.
    /// </summary>
    protected void SetDamage(DamageAffector? affector, SkillLevelInfo level, EDamageTagFlag tag)
    {
        if (affector is not null)
            (affector.DamageRate, affector.Ailment, affector.DamageTag) = (level.DamageRate, Info!.dot_damage, tag);
    }

    protected override IEnumerator Action()
    {
        var count = GetProjectileCount();
        for (var index = 0; index < count; index++)
        {
            // Since FireProjectile runs after the wait, each shot is aimed with the positions at
            // its own moment, not those at the start of the volley.
            yield return Wait.Seconds(projInterval);
            FireProjectile(index);
        }
    }

    protected virtual int GetProjectileCount() => projCount;

    /// <summary>Shots that the hero's gear adds to weapons.</summary>
    protected int ExtraBullets => (int)Hero.Status.GetValue(EStat.WeaponAdditionalBullet);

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
        // A projScale of 0 leaves the scale that the projectile was created with; a positive one
        // replaces it before the increment is multiplied in.
        if (projScale > 0)
            projectile.Object.LocalScale = new Vector2(projScale);
        projectile.Object.LocalScale *= 1 + bulletScaleIncrement;
        projectile.mover.Speed *= 1 + speedIncrement;
        // The volley's projectiles share these affectors, so they are initialized again with the
        // current activator for each new projectile, before it is launched.
        hitAffector?.Initialize(activator!, this);
        endAffector?.Initialize(activator!, this);
        OnProjectileCreate(projectile);
        return projectile;
    }

    protected virtual void OnProjectileCreate(Projectile projectile) { }

    /// <summary>At the target, or straight ahead.</summary>
    protected virtual Vector2 CalcEndPos(int index)
    {
        // Searches again for every shot, so a volley can switch to another target halfway.
        targetSearcher?.Search();
        return targetSearcher?.CurrentTargetOrNull?.Position ?? launcher.GetFirePos() + Hero.Movement.Front;
    }

    public void ApplySpeedIncrement(float value) => speedIncrement = value;

    public virtual void ApplyRangeIncrement(float value) => rangeIncrement = value;

    public void ApplyScaleIncrement(float value) => bulletScaleIncrement = value;
}

/// <summary>Keeps a hurting ground around the hero for as long as it is owned.</summary>
public abstract class SkillBase_DotGround : Skill, IHasRange
{
    public DOTGround dotGround = null!;
    public DamageTargetAffector damageAffector = null!;
    protected float rangeInc;

    /// <summary>The ground does it all.</summary>
    public override bool CanActivate() => false;

    public override void Setup(SkillInfo info)
    {
        dotGround.Affector = damageAffector;
        base.Setup(info);
    }

    /// <summary>
    /// Sets the position directly on every tick, so the area has no lag behind the hero. The
    /// activator has to be set before the first tick.
    /// </summary>
    public override void Tick(float step) => dotGround.Object.Position = activator!.Position;

    public override void OnLevelChanged()
    {
        (damageAffector.DamageRate, damageAffector.Ailment) = (Info!.GetLevelData(Level).DamageRate, Info.dot_damage);
        Resize();
    }

    /// <summary>
    /// Level and range both determine the size, so this method and OnLevelChanged each store their
    /// part and then call Resize. Info has to be set before either is called.
    /// </summary>
    public virtual void ApplyRangeIncrement(float value)
    {
        rangeInc = value;
        Resize();
    }

    /// <summary>
    /// attack_value1 is in hundredths: 150 with a rangeInc of 0.2 gives 1.5 * 1.2 = 1.8 as the
    /// scale on both axes.
    /// </summary>
    private void Resize() => dotGround.Object.LocalScale = new Vector2(Info!.GetLevelData(Level).attack_value1 * 0.01f * (1 + rangeInc));

    protected override IEnumerator Action()
    {
        // Just waits for almost 28 hours; the skill's work is done in Tick and by the area, and
        // CanActivate refuses activation.
        yield return Wait.Seconds(99999);
    }
}

/// <summary>Spreads the shots of a volley evenly, each volley turned anew.</summary>
public sealed class EndPositionGetter
{
    /// <summary>
    /// Kept between calls so that the shots of one volley share the same start angle. Skills that
    /// fire at the same time therefore need an instance each.
    /// </summary>
    private float _rndAngle;

    public Vector2 GetEndPos(int index, int projCount)
    {
        // Only index 0 draws a new angle, so a volley has to begin with it; otherwise its shots
        // continue from the previous volley's angle.
        if (index == 0)
            _rndAngle = GlobalRandom.Range(0f, 360f);
        // With 4 shots and a start angle of 30, the angles are 30, 120, 210 and 300. The cast to
        // float matters: an integer division would yield 0 for every index below projCount.
        // projCount has to be above 0.
        return Util.AngleToVector(_rndAngle + (float)index / projCount * 360);
    }
}
