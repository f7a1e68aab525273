using System.Collections;

namespace Emberwatch.Engine;

/// <summary>
/// Delays that a coroutine can yield. A coroutine can also yield <c>null</c> to wait for the next frame, and an
/// <see cref="IEnumerator"/> or a <see cref="Coroutine"/> to wait until that has finished.
/// Each wait takes at least one frame. Its time starts in the frame in which it is yielded.
/// </summary>
public static class Wait
{
    // Reused for all waits to avoid allocations. The scheduler reads the duration as soon as the object is yielded.
    internal static readonly Delay ScaledDelay = new(), RealDelay = new();

    /// <summary>Waits for scaled seconds. Yield the returned object immediately: the next call overwrites it.</summary>
    public static object Seconds(float seconds)
    {
        ScaledDelay.Duration = seconds;
        return ScaledDelay;
    }

    /// <inheritdoc cref="Seconds"/>
    public static object RealSeconds(float seconds)
    {
        RealDelay.Duration = seconds;
        return RealDelay;
    }

    internal sealed class Delay
    {
        public float Duration;
    }
}

/// <summary>A coroutine: a method that runs over several frames. It stops when its component's object is deactivated.</summary>
public sealed class Coroutine
{
    private readonly Component _host;
    private readonly Stack<IEnumerator> _enumerators = new();
    private double _wakeTime;
    private int _lastRunFrame;
    private bool _usesRealTime;
    private Coroutine? _awaitedCoroutine;

    internal Coroutine(Component host, IEnumerator steps)
    {
        _host = host;
        _enumerators.Push(steps);
    }

    internal Coroutine? NextInHost;

    public bool IsDone { get; private set; }

    public void Stop() => IsDone = true;

    internal void Resume()
    {
        if (IsDone || _lastRunFrame == Time.FrameCount || _awaitedCoroutine is { IsDone: false } || (_usesRealTime ? Time.ExactRealNow : Time.ExactNow) < _wakeTime)
            return;
        Advance();
    }

    internal void Advance()
    {
        (_awaitedCoroutine, _wakeTime, _lastRunFrame) = (null, double.MinValue, Time.FrameCount);
        while (!IsDone)
        {
            bool hasNext;
            var top = _enumerators.Peek();
            try
            {
                hasNext = top.MoveNext();
            }
            catch (Exception error)
            {
                ExceptionGuard.Report(_host, error);
                IsDone = true;
                while (_enumerators.TryPop(out var outer))
                    (outer as IDisposable)?.Dispose(); // runs the finally blocks of the outer enumerators
                return;
            }
            if (IsDone)
                return;
            if (!hasNext)
            {
                _enumerators.Pop();
                if (_enumerators.Count > 0)
                    continue; // a nested enumerator has finished: continue the outer one in the same frame
                IsDone = true;
                return;
            }
            switch (top.Current)
            {
                case Wait.Delay delay:
                    _usesRealTime = ReferenceEquals(delay, Wait.RealDelay);
                    _wakeTime = (_usesRealTime ? Time.ExactRealNow : Time.ExactNow) + delay.Duration;
                    return;
                case Coroutine other:
                    _awaitedCoroutine = other;
                    return;
                case IEnumerator inner:
                    _enumerators.Push(inner);
                    continue;
                case null:
                    return;
                case var unsupported:
                    Log.Warning(_host.GetType().Name, $"A coroutine yielded an unsupported {unsupported.GetType().Name}. It continues in the next frame.");
                    return;
            }
        }
    }
}

internal static class Coroutines
{
    private static readonly List<Coroutine> s_coroutines = [];

    public static Coroutine Start(Component host, IEnumerator steps)
    {
        var coroutine = new Coroutine(host, steps);
        if (!host.IsAlive() || !host.Object.Active)
        {
            Log.Warning(host.GetType().Name, $"'{host.Object?.Name}' is not active, its coroutine does not start.");
            coroutine.Stop();
            return coroutine;
        }
        coroutine.NextInHost = host.FirstCoroutine;
        host.FirstCoroutine = coroutine;
        coroutine.Advance();
        if (!coroutine.IsDone)
            s_coroutines.Add(coroutine);
        RemoveFinished(host);
        return coroutine;
    }

    public static void ResumeAll()
    {
        var count = s_coroutines.Count; // excludes coroutines started during this loop: they have already run in this frame
        for (var i = 0; i < count; i++)
            s_coroutines[i].Resume();
        s_coroutines.RemoveAll(static coroutine => coroutine.IsDone);
    }

    public static void Clear() => s_coroutines.Clear();

    /// <summary>Removes finished coroutines from the component's linked list, which would otherwise keep growing.</summary>
    private static void RemoveFinished(Component host)
    {
        Coroutine? previous = null;
        for (var current = host.FirstCoroutine; current is not null; current = current.NextInHost)
        {
            if (!current.IsDone)
                previous = current;
            else if (previous is null)
                host.FirstCoroutine = current.NextInHost;
            else
                previous.NextInHost = current.NextInHost;
        }
    }
}
