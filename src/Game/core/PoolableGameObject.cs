namespace Bramwick.Core;

/// <summary>Sits on every pooled object and knows the way home.</summary>
public class PoolableGameObject : Component, IPoolable
{
    public bool IsUsing { get; set; }

    /// <summary>As the template has it. Whoever had the object last may have changed it.</summary>
    internal System.Numerics.Vector2 OwnScale { get; set; }

    /// <summary>Null while the object waits in its pool.</summary>
    public Pool? Pool { get; set; }

    public virtual void OnUse() { }

    public virtual void OnRelease() { }

    /// <summary>Back to the pool. Without one, or when it lies there already, the object is destroyed.</summary>
    public void Release()
    {
        if (Pool is not null)
            Pool.Push(Object);
        else if (Object.Active)
            Object.Destroy();
        else
            Object.DestroyNow(); // at once, or a pop in this frame would hand it out
    }
}
