using System.Numerics;

namespace HVT;

/// <summary>
/// What a hit does. Sits on a skill or below it, and goes on working when the skill is gone: shots and grounds that are
/// out on the field still carry it. Only when its fighter's object serves another creature does it fall silent.
/// </summary>
public abstract class AffectorBase : Component
{
    private Handle<Damageable> m_activator;

    public Damageable? Activator => m_activator.Get();

    protected Skill? m_source { get; private set; }

    public virtual void Initialize(Damageable activator, Skill? source)
    {
        m_activator = activator;
        m_source = source;
    }

    /// <summary>Strikes one target, if its owner still lives and is its enemy.</summary>
    public void Affect(Damageable target)
    {
        if (Activator is { IsDead: false } && CheckAffectable(target))
            AffectInternal(target);
    }

    /// <summary>Acts at a place, also for an owner who has fallen.</summary>
    public void Affect(Vector2 point)
    {
        if (Activator is not null)
            AffectInternal(point);
    }

    protected virtual bool CheckAffectable(Damageable target) => CanDamage(target);

    protected bool CanDamage(Damageable target) => Activator is { } owner && owner.Alignment.CanDamage(target.Alignment);

    protected abstract void AffectInternal(Vector2 point);

    protected abstract void AffectInternal(Damageable target);

    /// <summary>Shows an effect for three seconds.</summary>
    protected static SceneObject Show(Template effect, Vector2 place, float scale, SceneObject? owner = null)
    {
        var shown = PoolManager.Instance.PopGameObject(effect, place);
        if (owner is not null)
            shown.SetParent(owner);
        shown.WorldScale = new Vector2(scale);
        shown.Rotation = 0;
        ResourceManager.DestroyAfterTime(shown, 3);
        return shown;
    }
}

/// <summary>Gives back a share of the target's health.</summary>
public sealed class HealAffector : AffectorBase
{
    public Template? effect;
    public float HealRate = 0.05f;

    protected override bool CheckAffectable(Damageable target) => true;

    protected override void AffectInternal(Vector2 point) { }

    protected override void AffectInternal(Damageable target)
    {
        target.HealShare(HealRate);
        if (effect is not null)
            Show(effect, target.Position, 1, target.Object);
    }
}

/// <summary>Lays a ground that goes on hurting.</summary>
public sealed class DOTGroundAffector : AffectorBase
{
    public Template dotGround = null!;
    public DamageTargetAffector damageAffector = null!;
    public float range = 1;
    public float interval = 0.5f; // seconds, as the next one
    public float lifeTime = 3;

    public float RangeIncrement { get; set; }

    public float DurationIncrement { get; set; }

    public float GetRadius() => range * (1 + RangeIncrement);

    public float GetDuration() => lifeTime * (1 + DurationIncrement);

    protected override void AffectInternal(Damageable target) => AffectInternal(target.Position);

    protected override void AffectInternal(Vector2 point)
    {
        var ground = PoolManager.Instance.PopGameObject(dotGround, point).Get<DOTGround>()!;
        ground.Affector = damageAffector;
        ground.Setup(interval, GetDuration());
        ground.Object.LocalScale = new Vector2(GetRadius());
    }
}
