namespace Vey.Engine;

/// <summary>
/// Callbacks that native code invokes by id, from any thread. A lock is held while a callback runs, so waiting for another
/// thread in a callback can cause a deadlock. Currently unused.
/// </summary>
public static class VeyCallbackManager
{
    private const uint InitialCallbackId = 1;
    private const uint MaxCallbackId = uint.MaxValue;

    private static readonly Lock SyncLock = new();
    private static readonly Dictionary<uint, (Action<string> Callback, bool SingleUse)> CallbackDictionary = [];
    private static readonly Queue<(Action<string> Callback, string Payload)> ScheduledActions = [];
    private static uint _nextCallbackId = InitialCallbackId;

    public static uint AddCallback(bool isSingleUse, Action<string>? callback)
    {
        if (callback is null)
            throw new VeyException("Can't add a null Message Callback.");
        lock (SyncLock)
        {
            var id = _nextCallbackId++;
            if (_nextCallbackId == MaxCallbackId)
                _nextCallbackId = InitialCallbackId;
            CallbackDictionary.Add(id, (callback, isSingleUse));
            return id;
        }
    }

    public static void ExecuteCallback(uint callbackId, string payload)
    {
        lock (SyncLock)
            TakeCallback(callbackId)?.Invoke(payload);
    }

    /// <summary>Queues a callback. The next <see cref="ExecutePendingCallbacks"/> runs it, on the calling thread.</summary>
    public static void Schedule(uint callbackId, string payload)
    {
        lock (SyncLock)
            if (TakeCallback(callbackId) is { } callback)
                ScheduledActions.Enqueue((callback, payload));
    }

    public static void ExecutePendingCallbacks()
    {
        lock (SyncLock)
            while (ScheduledActions.TryDequeue(out var next))
                next.Callback(next.Payload);
    }

    public static void Remove(uint callbackId)
    {
        lock (SyncLock)
            if (!CallbackDictionary.Remove(callbackId))
                throw new VeyException($"Callback with id {callbackId} does not exist and can't be removed");
    }

    private static Action<string>? TakeCallback(uint id)
    {
        if (!CallbackDictionary.TryGetValue(id, out var entry))
            return null;
        if (entry.SingleUse)
            CallbackDictionary.Remove(id);
        return entry.Callback;
    }
}
