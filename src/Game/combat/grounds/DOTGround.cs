using System.Numerics;

namespace HVT;

/// <summary>Ends when the fighter below whom it hangs is taken away.</summary>
public interface IDestroyable
{
    void Destroy();
}

/// <summary>A patch of ground that hurts whoever stands in it, again and again.</summary>
public class DOTGround : Dressed, IContactListener, IDestroyable
{
    // In order of entry. Who came in twice is hurt twice.
    private readonly List<Damageable> targets = [];
    private float tickTimer;
    private float affectTimer;

    public float interval = 0.25f; // seconds between hits
    public float affectTime = 3;

    /// <summary>Whose ground it is and how much it hurts.</summary>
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

    /// <summary>Nobody tells a ground that is put away who leaves it.</summary>
    protected override void OnDisable() => targets.Clear();

    public void ContactBegin(Collider other)
    {
        if (TargetSearcher.Of(other) is { } target)
            targets.Add(target);
    }

    public void ContactEnd(Collider other)
    {
        if (TargetSearcher.Of(other) is { } target)
            targets.Remove(target);
    }

    protected override void OnUpdate()
    {
        tickTimer += Time.Delta;
        affectTimer += Time.Delta;
        // The owner's object serves another creature now: nobody is left whose ground it could be.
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

/// <summary>Hurts only within a cone.</summary>
public sealed class DOTGround_Angle : DOTGround
{
    public float angle = 60; // full opening
    public Vector2 front = Vector2.UnitX;

    protected override void AffectToTarget(Damageable target)
    {
        if (TargetSearcher.IsInAngle(Object.Position, front, angle, target))
            base.AffectToTarget(target);
    }
}
