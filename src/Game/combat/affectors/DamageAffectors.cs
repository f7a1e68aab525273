using System.Numerics;

namespace HVT;

public abstract class DamageAffector : AffectorBase
{
    public float DamageRate = 1; // against the owner's damage
    public EAilmentType? Ailment;
    public EDamageTagFlag DamageTag;

    /// <summary>As strong as a skill's row says for its level.</summary>
    public void Setup(SkillInfo info, SkillLevelInfo level, EDamageTagFlag tag = default) =>
        (DamageRate, Ailment, DamageTag) = (level.DamageRate, info.dot_damage, tag);

    protected SkillDamageData AttackData => new(DamageRate, Ailment, m_source, m_source?.Info is { IsOfWeapon: true } ? DamageTag | EDamageTagFlag.Weapon : DamageTag);
}

/// <summary>Strikes one target.</summary>
public sealed class DamageTargetAffector : DamageAffector
{
    protected override void AffectInternal(Vector2 point) { }

    protected override void AffectInternal(Damageable target) => Game.Current.Attack(Activator, target, AttackData);

    /// <summary>For what hurts all the time: so many seconds' worth, whoever it is.</summary>
    public void Affect(Damageable target, float tick) => Game.Current.AttackTick(Activator, target, AttackData, tick);
}

/// <summary>Strikes all enemies within a shape.</summary>
public abstract class DamageAreaAffector : DamageAffector
{
    public float Radius = 1;

    /// <summary>A blast one unit wide.</summary>
    public Template? effect;

    public float RangeIncrement { get; set; }

    public float GetRadius() => Radius * (1 + RangeIncrement);

    protected abstract List<Damageable> Find(Vector2 point);

    public virtual void InvokeEffect(Vector2 point)
    {
        if (effect is not null)
            Show(effect, point, 2 * GetRadius());
    }

    protected override void AffectInternal(Damageable target) => AffectInternal(target.Position);

    protected override void AffectInternal(Vector2 point)
    {
        var targets = TargetSearcher.Keep(Find(point));
        for (var i = targets.Count - 1; i >= 0; i--)
            if (!targets[i].IsDead && CanDamage(targets[i]))
                Game.Current.Attack(Activator, targets[i], AttackData);
        TargetSearcher.Done(targets);
        InvokeEffect(point);
    }
}

/// <summary>A circle.</summary>
public class DamageRangeAffector : DamageAreaAffector
{
    public virtual List<Damageable> CalcTargetMonsters(Vector2 point) => TargetSearcher.CalcTargets(point, GetRadius(), Activator!.Alignment.enemyLayerMask);

    protected sealed override List<Damageable> Find(Vector2 point) => CalcTargetMonsters(point);
}

/// <summary>A cone. Its effect has radius one, points right and moves along with the owner.</summary>
public sealed class DamageRangeAngleAffector : DamageRangeAffector
{
    public float angle = 90; // full opening
    public Vector2 Front = Vector2.UnitX;

    public override List<Damageable> CalcTargetMonsters(Vector2 point)
    {
        var targets = base.CalcTargetMonsters(point);
        TargetSearcher.RemoveOutside(targets, point, Front, angle);
        return targets;
    }

    public override void InvokeEffect(Vector2 point)
    {
        if (effect is not null)
            Show(effect, point, GetRadius(), Activator!.Object).SetRotationWithFlip(Front);
    }
}

/// <summary>A box that turns and grows with its object.</summary>
public sealed class DamageColliderAffector : DamageAreaAffector
{
    public BoxCollider Collider = null!;

    public List<Damageable> CalcTargetMonsters() => TargetSearcher.CalcTargets(Collider, Activator!.Alignment.enemyLayerMask);

    public void UpdateColliderSize() => Collider.Object.LocalScale = new Vector2(GetRadius());

    protected override List<Damageable> Find(Vector2 point) => CalcTargetMonsters();
}
