namespace Bramwick.Core;

/// <summary>Base class of object pools. A pool grows on demand and never shrinks by itself.</summary>
public abstract class Pool
{
    public abstract object Pop();

    public abstract void Push(object obj);

    /// <summary>Removes the idle objects. Objects in use aren't affected.</summary>
    public abstract void Clear();
}

/// <summary>An object that is notified when it is taken from its pool and when it is returned.</summary>
public interface IPoolable
{
    void OnUse();

    void OnRelease();

    bool IsUsing { get; set; }

    Pool? Pool { get; set; }
}
