using System.Numerics;

namespace HVT;

public abstract class DamageAffector : AffectorBase
{
    public float DamageRate = 1; // multiplied by the owner's damage stat
    public EAilmentType? Ailment;
    public EDamageTagFlag DamageTag;

    /// <summary>Sets the damage rate and the ailment from the skill's table rows.</summary>
    public void Setup(SkillInfo info, SkillLevelInfo level, EDamageTagFlag tag = default) =>
        (DamageRate, Ailment, DamageTag) = (level.DamageRate, info.dot_damage, tag);

    protected SkillDamageData AttackData => new(DamageRate, Ailment, m_source, m_source?.Info is { IsWeaponSkill: true } ? DamageTag | EDamageTagFlag.Weapon : DamageTag);
}

/// <summary>Damages a single target.</summary>
public sealed class DamageTargetAffector : DamageAffector
{
    protected override void AffectInternal(Vector2 point) { }

    protected override void AffectInternal(Damageable target) => Game.Current.Attack(Activator, target, AttackData);

    /// <summary>Deals one tick of continuous damage. The caller has to check that the target is an enemy.</summary>
    public void Affect(Damageable target, float tick) => Game.Current.AttackTick(Activator, target, AttackData, tick);
}

/// <summary>Damages all enemies in an area.</summary>
public abstract class DamageAreaAffector : DamageAffector
{
    public float Radius = 1;

    /// <summary>Visual effect with a diameter of 1, e.g. an explosion. It is scaled to the size of the area.</summary>
    public Template? effect;

    public float RangeIncrement { get; set; }

    public float GetRadius() => Radius * (1 + RangeIncrement);

    protected abstract List<Damageable> FindTargets(Vector2 point);

    public virtual void InvokeEffect(Vector2 point)
    {
        if (effect is not null)
            Show(effect, point, 2 * GetRadius());
    }

    protected override void AffectInternal(Damageable target) => AffectInternal(target.Position);

    protected override void AffectInternal(Vector2 point)
    {
        var targets = TargetSearcher.RentCopy(FindTargets(point));
        for (var i = targets.Count - 1; i >= 0; i--)
            if (!targets[i].IsDead && CanDamage(targets[i]))
                Game.Current.Attack(Activator, targets[i], AttackData);
        TargetSearcher.ReturnCopy(targets);
        InvokeEffect(point);
    }
}

/// <summary>Damages all enemies in a circle.</summary>
public class DamageRangeAffector : DamageAreaAffector
{
    public virtual List<Damageable> CalcTargetMonsters(Vector2 point) => TargetSearcher.CalcTargets(point, GetRadius(), Activator!.Alignment.enemyLayerMask);

    protected sealed override List<Damageable> FindTargets(Vector2 point) => CalcTargetMonsters(point);
}

/// <summary>Damages all enemies in a cone. The visual effect's template points to the right and has a radius of 1.</summary>
public sealed class DamageRangeAngleAffector : DamageRangeAffector
{
    public float angle = 90; // degrees, full opening angle
    public Vector2 Front = Vector2.UnitX;

    public override List<Damageable> CalcTargetMonsters(Vector2 point)
    {
        var targets = base.CalcTargetMonsters(point);
        TargetSearcher.RemoveOutsideCone(targets, point, Front, angle);
        return targets;
    }

    public override void InvokeEffect(Vector2 point)
    {
        if (effect is not null)
            Show(effect, point, GetRadius(), Activator!.Object).SetRotationWithFlip(Front);
    }
}

/// <summary>Damages all enemies that touch a box collider.</summary>
public sealed class DamageColliderAffector : DamageAreaAffector
{
    public BoxCollider Collider = null!;

    public List<Damageable> CalcTargetMonsters() => TargetSearcher.CalcTargets(Collider, Activator!.Alignment.enemyLayerMask);

    public void UpdateColliderSize() => Collider.Object.LocalScale = new Vector2(GetRadius());

    protected override List<Damageable> FindTargets(Vector2 point) => CalcTargetMonsters();
}
