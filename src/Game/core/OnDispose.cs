namespace Bramwick.Core;

/// <summary>Invokes its listeners each time it is disposed.</summary>
public class OnDispose : IDisposable
{
    public event Action? onDispose;

    public OnDispose(Action action) => onDispose += action;

    public virtual void Dispose()
    {
        onDispose?.Invoke();
        GC.SuppressFinalize(this);
    }
}
