using System.Buffers;

namespace HVT;

/// <summary>
/// Event bus from the game logic to the UI. Handlers run in reverse order of their registration. All handlers of an owner
/// are unregistered together.
/// </summary>
public sealed class UiEventManager<T> : Singleton<UiEventManager<T>> where T : struct, Enum
{
    private readonly Dictionary<object, List<(T Event, Action<object[]> Handler)>> refers = new(ReferenceEqualityComparer.Instance);
    private readonly Dictionary<T, List<Action<object[]>>> actions = [];

    public void Register(object ui, T evt, Action<object[]> action)
    {
        if (!refers.TryGetValue(ui, out var handlersOfOwner))
            refers.Add(ui, handlersOfOwner = []);
        handlersOfOwner.Add((evt, action));
        if (!actions.TryGetValue(evt, out var handlers))
            actions.Add(evt, handlers = []);
        handlers.Add(action);
    }

    public void Register(object ui, Dictionary<T, Action<object[]>> evts)
    {
        foreach (var (evt, action) in evts)
            Register(ui, evt, action);
    }

    public void Unregister(object ui)
    {
        if (!refers.Remove(ui, out var handlersOfOwner))
            return;
        foreach (var (evt, action) in handlersOfOwner)
            actions[evt].Remove(action);
    }

    public void Event(T evt, params object[] args)
    {
        if (!actions.TryGetValue(evt, out var handlers))
            return;
        // Iterate over a copy, because handlers can register and unregister other handlers. Skip handlers that were
        // unregistered meanwhile.
        var count = handlers.Count;
        var now = ArrayPool<Action<object[]>>.Shared.Rent(count);
        handlers.CopyTo(now);
        for (var i = count - 1; i >= 0; i--)
            if (handlers.Contains(now[i]))
                InvokeHandler(now[i], args);
        ArrayPool<Action<object[]>>.Shared.Return(now, clearArray: true);
    }

    /// <summary>
    /// Calls a handler and logs its exception: an error in a screen must not interrupt the game logic, for example between
    /// payment and delivery.
    /// </summary>
    private static void InvokeHandler(Action<object[]> handler, object[] args)
    {
        try
        {
            handler(args);
        }
        catch (Exception error)
        {
            Log.Error("UiEvents", error);
        }
    }
}
