using System.Buffers;

namespace HVT;

/// <summary>
/// Carries news from models to screens: who raises an event does not know who listens. The newest listener hears
/// first. An owner takes all its handlers off with one call.
/// </summary>
public sealed class UiEventManager<T> : Singleton<UiEventManager<T>> where T : struct, Enum
{
    private readonly Dictionary<object, List<(T Event, Action<object[]> Handler)>> refers = new(ReferenceEqualityComparer.Instance);
    private readonly Dictionary<T, List<Action<object[]>>> actions = [];

    public void Register(object ui, T evt, Action<object[]> action)
    {
        if (!refers.TryGetValue(ui, out var own))
            refers.Add(ui, own = []);
        own.Add((evt, action));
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
        if (!refers.Remove(ui, out var own))
            return;
        foreach (var (evt, action) in own)
            actions[evt].Remove(action);
    }

    public void Event(T evt, params object[] args)
    {
        if (!actions.TryGetValue(evt, out var handlers))
            return;
        // Handlers may come and go meanwhile: those that stay are called once each, those that went no more.
        var count = handlers.Count;
        var now = ArrayPool<Action<object[]>>.Shared.Rent(count);
        handlers.CopyTo(now);
        for (var i = count - 1; i >= 0; i--)
            if (handlers.Contains(now[i]))
                Tell(now[i], args);
        ArrayPool<Action<object[]>>.Shared.Return(now, clearArray: true);
    }

    /// <summary>Models tell in the middle of their work, such as between payment and delivery: a screen that stumbles must not stop them.</summary>
    private static void Tell(Action<object[]> handler, object[] args)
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
