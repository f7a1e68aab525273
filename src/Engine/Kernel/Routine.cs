using System.Collections;

namespace Emberwatch.Engine;

/// <summary>
/// Delays that a coroutine can yield. A coroutine can also yield <c>null</c> to wait for the next frame, and an
/// <see cref="IEnumerator"/> or a <see cref="Routine"/> to wait until that has finished.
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
public sealed class Routine
{
    private readonly Component _host;
    private readonly Stack<IEnumerator> _enumerators = new();
    private double _wakeTime;
    private int _lastRunFrame;
    private bool _usesRealTime;
    private Routine? _awaitedRoutine;

    internal Routine(Component host, IEnumerator steps)
    {
        _host = host;
        _enumerators.Push(steps);
    }

    internal Routine? NextInHost;

    public bool IsDone { get; private set; }

    public void Stop() => IsDone = true;

    internal void Resume()
    {
        if (IsDone || _lastRunFrame == Time.FrameCount || _awaitedRoutine is { IsDone: false } || (_usesRealTime ? Time.ExactRealNow : Time.ExactNow) < _wakeTime)
            return;
        Advance();
    }

    internal void Advance()
    {
        (_awaitedRoutine, _wakeTime, _lastRunFrame) = (null, double.MinValue, Time.FrameCount);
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
                case Routine other:
                    _awaitedRoutine = other;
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

internal static class Routines
{
    private static readonly List<Routine> s_routines = [];

    public static Routine Start(Component host, IEnumerator steps)
    {
        var routine = new Routine(host, steps);
        if (!host.IsAlive() || !host.Object.Active)
        {
            Log.Warning(host.GetType().Name, $"'{host.Object?.Name}' is not active, its routine does not start.");
            routine.Stop();
            return routine;
        }
        routine.NextInHost = host.FirstRoutine;
        host.FirstRoutine = routine;
        routine.Advance();
        if (!routine.IsDone)
            s_routines.Add(routine);
        RemoveFinished(host);
        return routine;
    }

    public static void ResumeAll()
    {
        var count = s_routines.Count; // excludes coroutines started during this loop: they have already run in this frame
        for (var i = 0; i < count; i++)
            s_routines[i].Resume();
        s_routines.RemoveAll(static routine => routine.IsDone);
    }

    public static void Clear() => s_routines.Clear();

    /// <summary>Removes finished coroutines from the component's linked list, which would otherwise keep growing.</summary>
    private static void RemoveFinished(Component host)
    {
        Routine? previous = null;
        for (var current = host.FirstRoutine; current is not null; current = current.NextInHost)
        {
            if (!current.IsDone)
                previous = current;
            else if (previous is null)
                host.FirstRoutine = current.NextInHost;
            else
                previous.NextInHost = current.NextInHost;
        }
    }
}
