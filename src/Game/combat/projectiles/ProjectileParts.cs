using System.Numerics;

namespace HVT;

/// <summary>Fires projectiles, with a muzzle flash.</summary>
public sealed class ProjectileLauncher : Component
{
    public SceneObject? firePos;

    /// <summary>Muzzle flash.</summary>
    public Template? effect;

    /// <summary>
    /// Returns the start and end of a shot. The shot starts at the muzzle, or at the body if the target is very close or
    /// there is a wall between body and muzzle. Without a target, the shot flies in the front direction.
    /// </summary>
    public static (Vector2 From, Vector2 To) GetShotPath(Vector2 body, Vector2 muzzle, Vector2? target, Vector2 front)
    {
        var isTooClose = target is { } place && Vector2.Distance(body, place) < Vector2.Distance(body, muzzle) + 0.5f;
        var from = isTooClose || PhysicsWorld.LineCast(body, muzzle, Layer.WallLayer, out _) ? body : muzzle;
        return (from, target ?? from + front);
    }

    public Vector2 GetFirePos() => (firePos ?? Object).Position;

    public void Fire(Projectile projectile, Vector2 end) => Fire(projectile, GetFirePos(), end);

    public void Fire(Projectile projectile, Vector2 start, Vector2 end)
    {
        projectile.Object.Position = start;
        projectile.mover.Setup(start, end);
        projectile.mover.Tick(0); // sets the position and rotation for the first frame
        if (effect is null)
            return;
        var flash = PoolManager.Instance.PopGameObject(effect, start);
        flash.SetParent(Object);
        flash.LocalScale = Vector2.One;
        flash.Rotation = Util.SignedAngle(end - start);
    }
}

/// <summary>Destroys a projectile after too many bounces.</summary>
public sealed class DestroyOnBounce : Component
{
    private int curBounce;
    private Projectile projectile = null!;

    public int destroyOnBounce = 2; // max. bounces

    protected override void OnCreate()
    {
        projectile = Object.Get<Projectile>()!;
        Object.Get<LinearMoveReflect>()!.onReflect += CountBounce;
    }

    protected override void OnEnable() => curBounce = 0;

    private void CountBounce()
    {
        if (++curBounce > destroyOnBounce)
            projectile.Destroy();
    }
}

public sealed class Rotator : Component
{
    public float speed = 360; // degrees per second

    protected override void OnUpdate() => Object.LocalRotation += speed * Time.Delta;
}

/// <summary>Destroys projectiles of monsters. Currently unused.</summary>
public sealed class MonsterProjectileDestroyer : Component, IContactListener
{
    public void OnContactBegin(Collider other)
    {
        if (other.Object.Layer == Layers.GetIndex(Layer.MonsterProjectile))
            ResourceManager.Destroy(other.Object);
    }
}

/// <summary>Forwards the contacts of its object to callbacks.</summary>
public sealed class Collider2DTriggerListener : Component, IContactListener
{
    public Action<Collider>? onTriggerEnter { get; set; }

    public Action<Collider>? onTriggerExit { get; set; }

    public void OnContactBegin(Collider other) => onTriggerEnter?.Invoke(other);

    public void OnContactEnd(Collider other) => onTriggerExit?.Invoke(other);
}
