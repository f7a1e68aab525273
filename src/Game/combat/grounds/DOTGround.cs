using System.Numerics;

namespace HVT;

/// <summary>Component of a monster's child object that has to be destroyed when the monster is removed.</summary>
public interface IDestroyable
{
    void Destroy();
}

/// <summary>An area on the ground that deals damage over time to all targets inside.</summary>
public class DOTGround : ObjectWithRenderer, IContactListener, IDestroyable
{
    // Targets in the area, in the order they entered it. A target with two colliders is listed twice and takes double damage.
    private readonly List<Damageable> targets = [];
    private float tickTimer;
    private float affectTimer;

    public float interval = 0.25f; // seconds between hits
    public float affectTime = 3; // seconds until the area is destroyed

    /// <summary>Deals the damage. Its <see cref="AffectorBase.Activator"/> is the owner of the area.</summary>
    public DamageTargetAffector? Affector { get; set; }

    public event Action<DOTGround>? onDestroy;

    public void Setup(float interval, float lifeTime)
    {
        (this.interval, affectTime) = (interval, lifeTime);
        tickTimer = affectTimer = 0;
        targets.Clear();
    }

    public override void Destroy()
    {
        onDestroy?.Invoke(this);
        base.Destroy();
    }

    /// <summary>Clears the targets, because a deactivated area isn't notified when targets leave it.</summary>
    protected override void OnDisable() => targets.Clear();

    public void OnContactBegin(Collider other)
    {
        if (TargetSearcher.GetDamageable(other) is { } target)
            targets.Add(target);
    }

    public void OnContactEnd(Collider other)
    {
        if (TargetSearcher.GetDamageable(other) is { } target)
            targets.Remove(target);
    }

    protected override void OnUpdate()
    {
        tickTimer += Time.Delta;
        affectTimer += Time.Delta;
        // Destroy the area when its time is up, or when its owner has returned to the object pool.
        if (affectTime < affectTimer || Affector is { Activator: null })
        {
            Destroy();
            return;
        }
        if (tickTimer < interval)
            return;
        tickTimer -= interval;
        for (var i = targets.Count - 1; i >= 0; i--)
            if (i < targets.Count && !targets[i].IsDead)
                AffectToTarget(targets[i]);
    }

    protected virtual void AffectToTarget(Damageable target)
    {
        if (Affector is { Activator: { } owner } && owner.Alignment.CanDamage(target.Alignment))
            Affector.Affect(target, interval);
    }
}

/// <summary>A damage area in the form of a cone.</summary>
public sealed class DOTGround_Angle : DOTGround
{
    public float angle = 60; // degrees, full opening angle
    public Vector2 front = Vector2.UnitX;

    protected override void AffectToTarget(Damageable target)
    {
        if (TargetSearcher.IsInAngle(Object.Position, front, angle, target))
            base.AffectToTarget(target);
    }
}
