using System.Numerics;

namespace HVT;

/// <summary>
/// The effect of a hit, e.g. damage or healing. Projectiles and damage areas keep using an affector after its skill was
/// destroyed. An affector has no effect once its owner has returned to the object pool.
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

    /// <summary>Applies the effect to a target, if the owner is alive and the effect is meant for this target.</summary>
    public void Affect(Damageable target)
    {
        if (Activator is { IsDead: false } && CheckAffectable(target))
            AffectInternal(target);
    }

    /// <summary>Applies the effect at a position, even if the owner is dead.</summary>
    public void Affect(Vector2 point)
    {
        if (Activator is not null)
            AffectInternal(point);
    }

    protected virtual bool CheckAffectable(Damageable target) => CanDamage(target);

    protected bool CanDamage(Damageable target) => Activator is { } owner && owner.Alignment.CanDamage(target.Alignment);

    protected abstract void AffectInternal(Vector2 point);

    protected abstract void AffectInternal(Damageable target);

    /// <summary>Plays a visual effect and removes it after 3 seconds.</summary>
    protected static SceneObject Show(Template effect, Vector2 position, float scale, SceneObject? parent = null)
    {
        var instance = PoolManager.Instance.PopGameObject(effect, position);
        if (parent is not null)
            instance.SetParent(parent);
        instance.WorldScale = new Vector2(scale);
        instance.Rotation = 0;
        ResourceManager.DestroyAfterTime(instance, 3);
        return instance;
    }
}

/// <summary>Heals a target by a fraction of its maximum health.</summary>
public sealed class HealAffector : AffectorBase
{
    public Template? effect;
    public float HealRate = 0.05f;

    protected override bool CheckAffectable(Damageable target) => true;

    protected override void AffectInternal(Vector2 point) { }

    protected override void AffectInternal(Damageable target)
    {
        target.HealFraction(HealRate);
        if (effect is not null)
            Show(effect, target.Position, 1, target.Object);
    }
}

/// <summary>Creates an area on the ground that deals damage over time.</summary>
public sealed class DOTGroundAffector : AffectorBase
{
    public Template dotGround = null!;
    public DamageTargetAffector damageAffector = null!;
    public float range = 1;
    public float interval = 0.5f; // seconds between hits
    public float lifeTime = 3; // seconds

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
