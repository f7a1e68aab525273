/*
 * Keeps released objects on a stack and reuses the latest one first, creating an object only when
 * the stack is empty. Items that implement IPoolable are also notified on each way.
 */
namespace Bramwick.Core;

/// <summary>Object pool for plain C# classes.</summary>
public sealed class ClassPool<T> : Pool where T : class, new()
{
    private readonly Stack<T> _poolStack = new();

    public T PopItem()
    {
        if (!_poolStack.TryPop(out var item))
            item = new T();
        if (item is IPoolable poolable)
        {
            // Pool and IsUsing are set first, so OnUse can already rely on them.
            poolable.Pool = this;
            poolable.IsUsing = true;
            poolable.OnUse();
        }
        return item;
    }

    public void PushItem(T? item)
    {
        if (item is null)
            return;
        if (item is IPoolable poolable)
        {
            poolable.IsUsing = false;
            poolable.OnRelease();
        }
        _poolStack.Push(item);
    }

    public override object Pop() => PopItem();

    public override void Push(object obj) => PushItem((T)obj);

    public override void Clear() => _poolStack.Clear();
}
