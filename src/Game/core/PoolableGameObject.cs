namespace Bramwick.Core;

/// <summary>Attached to every pooled object. Links it to its pool.</summary>
public class PoolableGameObject : Component, IPoolable
{
    public bool IsUsing { get; set; }

    /// <summary>Original scale, which is restored each time the object is taken from the pool.</summary>
    internal System.Numerics.Vector2 TemplateScale { get; set; }

    /// <summary>Null while the object is idle in its pool.</summary>
    public Pool? Pool { get; set; }

    public virtual void OnUse() { }

    public virtual void OnRelease() { }

    /// <summary>Returns the object to its pool. Destroys it if it has no pool or was already returned.</summary>
    public void Release()
    {
        if (Pool is not null)
            Pool.Push(Object);
        else if (Object.Active)
            Object.Destroy();
        else
            Object.DestroyNow(); // already back in the pool: destroy it immediately, or the pool could reuse it in this frame
    }
}
