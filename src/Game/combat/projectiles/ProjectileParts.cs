using System.Numerics;

namespace HVT;

/// <summary>Where shots begin.</summary>
public sealed class ProjectileLauncher : Component
{
    public SceneObject? firePos;

    /// <summary>The flash at the muzzle.</summary>
    public Template? effect;

    /// <summary>
    /// A shot's way: to its target, or where the gun points. From the muzzle, or from the body when somebody stands closer
    /// (the shot would fly back) or a wall stands between the two.
    /// </summary>
    public static (Vector2 From, Vector2 To) Aim(Vector2 body, Vector2 muzzle, Vector2? target, Vector2 front)
    {
        var close = target is { } place && Vector2.Distance(body, place) < Vector2.Distance(body, muzzle) + 0.5f;
        var from = close || PhysicsWorld.LineCast(body, muzzle, Layer.WallLayer, out _) ? body : muzzle;
        return (from, target ?? from + front);
    }

    public Vector2 GetFirePos() => (firePos ?? Object).Position;

    public void Fire(Projectile projectile, Vector2 end) => Fire(projectile, GetFirePos(), end);

    public void Fire(Projectile projectile, Vector2 start, Vector2 end)
    {
        projectile.Object.Position = start;
        projectile.mover.Setup(start, end);
        projectile.mover.Tick(0); // in its place and turned before it is first seen
        if (effect is null)
            return;
        var flash = PoolManager.Instance.PopGameObject(effect, start);
        flash.SetParent(Object);
        flash.LocalScale = Vector2.One;
        flash.Rotation = Util.SignedAngle(end - start);
    }
}

/// <summary>Ends a shot that has bounced too often.</summary>
public sealed class DestroyOnBounce : Component
{
    private int curBounce;
    private Projectile projectile = null!;

    public int destroyOnBounce = 2; // so many are allowed

    protected override void OnCreate()
    {
        projectile = Object.Get<Projectile>()!;
        Object.Get<LinearMoveReflect>()!.onReflect += Count;
    }

    protected override void OnEnable() => curBounce = 0;

    private void Count()
    {
        if (++curBounce > destroyOnBounce)
            projectile.Destroy();
    }
}

public sealed class Rotator : Component
{
    public float speed = 360; // degrees a second

    protected override void OnUpdate() => Object.LocalRotation += speed * Time.Delta;
}

/// <summary>Clears the way of shots of creatures. Nobody uses it yet.</summary>
public sealed class MonsterProjectileDestroyer : Component, IContactListener
{
    public void ContactBegin(Collider other)
    {
        if (other.Object.Layer == Layers.Index(Layer.MonsterProjectile))
            ResourceManager.Destroy(other.Object);
    }
}

/// <summary>Hands contacts on to whoever made the object.</summary>
public sealed class Collider2DTriggerListener : Component, IContactListener
{
    public Action<Collider>? onTriggerEnter { get; set; }

    public Action<Collider>? onTriggerExit { get; set; }

    public void ContactBegin(Collider other) => onTriggerEnter?.Invoke(other);

    public void ContactEnd(Collider other) => onTriggerExit?.Invoke(other);
}
