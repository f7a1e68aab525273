namespace Bramwick.Core;

/// <summary>Keeps things that are made and dropped often. It grows as needed and never shrinks by itself.</summary>
public abstract class Pool
{
    public abstract object Pop();

    public abstract void Push(object obj);

    /// <summary>Drops what waits here; what is in use stays.</summary>
    public abstract void Clear();
}

/// <summary>Told when it is taken from its pool and put back.</summary>
public interface IPoolable
{
    void OnUse();

    void OnRelease();

    bool IsUsing { get; set; }

    Pool? Pool { get; set; }
}
