using System.Diagnostics.CodeAnalysis;

namespace Emberwatch.Engine;

/// <summary>Adding and finding components.</summary>
public sealed partial class SceneObject
{
    public T Add<T>() where T : Component, new() => Add(new T());

    /// <summary>Adds an existing component. If the object is active, the create and enable hooks run inside this call.</summary>
    public T Add<T>(T component) where T : Component
    {
        ObjectDisposedException.ThrowIf(IsDestroyed, this);
        component.Attach(this);
        _components.Add(component);
        IsRenderRoot |= component is IRenderRoot;
        component.UpdateRunningState();
        return component;
    }

    public T? Get<T>() where T : class
    {
        for (var i = 0; i < _components.Count; i++)
            if (_components[i] is T found)
                return found;
        return null;
    }

    public bool TryGet<T>([NotNullWhen(true)] out T? component) where T : class => (component = Get<T>()) is not null;

    public T GetOrAdd<T>() where T : Component, new() => Get<T>() ?? Add<T>();

    /// <summary>Returns the first match on this object and its ancestors, the closest first.</summary>
    public T? GetInParents<T>() where T : class
    {
        for (var ancestor = this; ancestor is not null; ancestor = ancestor.Parent)
            if (ancestor.Get<T>() is { } found)
                return found;
        return null;
    }

    /// <summary>Returns the first match on this object and its descendants, depth first.</summary>
    public T? GetInChildren<T>(bool includeInactive = false) where T : class
    {
        if (!includeInactive && !Active)
            return null;
        if (Get<T>() is { } own)
            return own;
        for (var i = 0; i < _children.Count; i++)
            if (_children[i].GetInChildren<T>(includeInactive) is { } found)
                return found;
        return null;
    }

    /// <summary>Adds all matches on this object and its descendants to <paramref name="results"/>, depth first.</summary>
    public void CollectInChildren<T>(List<T> results, bool includeInactive = false) where T : class
    {
        if (!includeInactive && !Active)
            return;
        for (var i = 0; i < _components.Count; i++)
            if (_components[i] is T found)
                results.Add(found);
        for (var i = 0; i < _children.Count; i++)
            _children[i].CollectInChildren(results, includeInactive);
    }

    public List<T> GetAllInChildren<T>(bool includeInactive = false) where T : class
    {
        var found = new List<T>();
        CollectInChildren(found, includeInactive);
        return found;
    }

    internal void Detach(Component component) => _components.Remove(component);
}
