namespace HVT;

/// <summary>
/// Lets models speak without knowing who listens. The newest listener hears first; an owner leaves with one call and
/// must do so itself.
/// </summary>
public sealed class UiEventManager<T> : Singleton<UiEventManager<T>> where T : struct, Enum
{
    private readonly Dictionary<object, List<(T Event, Action<object[]> Handler)>> refers = new(ReferenceEqualityComparer.Instance);
    private readonly Dictionary<T, List<Action<object[]>>> actions = [];

    public void Register(object ui, T evt, Action<object[]> action)
    {
        if (!refers.TryGetValue(ui, out var owned))
            refers.Add(ui, owned = []);
        owned.Add((evt, action));
        if (!actions.TryGetValue(evt, out var handlers))
            actions.Add(evt, handlers = []);
        handlers.Add(action);
    }

    public void Unregister(object ui)
    {
        if (!refers.Remove(ui, out var owned))
            return;
        foreach (var (evt, action) in owned)
            actions[evt].Remove(action);
    }

    public void Event(T evt, params object[] args)
    {
        if (!actions.TryGetValue(evt, out var handlers))
            return;
        for (var i = handlers.Count - 1; i >= 0; i--)
            if (i < handlers.Count) // a handler may have sent others away
                handlers[i](args);
    }
}
