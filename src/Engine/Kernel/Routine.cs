using System.Collections;

namespace Emberwatch.Engine;

/// <summary>
/// Delays that a routine can yield. It can also yield <c>null</c> to wait for the next frame, and an <see cref="IEnumerator"/>
/// or a <see cref="Routine"/> to wait until that has finished.
/// Each wait takes at least one frame. If it ends late, the next one isn't shortened to compensate.
/// </summary>
public static class Wait
{
    // Shared instances instead of allocations: the scheduler reads the length as soon as the wait is yielded.
    internal static readonly Span Scaled = new(), Real = new();

    /// <summary>Waits for scaled seconds. Yield the returned object immediately: the next call overwrites it.</summary>
    public static object Seconds(float seconds)
    {
        Scaled.Length = seconds;
        return Scaled;
    }

    /// <inheritdoc cref="Seconds"/>
    public static object RealSeconds(float seconds)
    {
        Real.Length = seconds;
        return Real;
    }

    internal sealed class Span
    {
        public float Length;
    }
}

/// <summary>A coroutine: a method that runs over several frames. It belongs to a component.</summary>
public sealed class Routine
{
    private readonly Component _host;
    private readonly Stack<IEnumerator> _steps = new();
    private double _wakeAt;
    private int _frame; // frame in which the routine last ran
    private bool _realTime;
    private Routine? _waitsFor;

    internal Routine(Component host, IEnumerator steps)
    {
        _host = host;
        _steps.Push(steps);
    }

    internal Routine? NextOfHost;

    public bool Done { get; private set; }

    public void Stop() => Done = true;

    internal void Resume()
    {
        if (Done || _frame == Time.Frame || _waitsFor is { Done: false } || (_realTime ? Time.ExactReal : Time.ExactNow) < _wakeAt)
            return;
        Advance();
    }

    internal void Advance()
    {
        (_waitsFor, _wakeAt, _frame) = (null, double.MinValue, Time.Frame);
        while (!Done)
        {
            bool more;
            var top = _steps.Peek();
            try
            {
                more = top.MoveNext();
            }
            catch (Exception error)
            {
                Guard.Report(_host, error);
                Done = true;
                while (_steps.TryPop(out var outer))
                    (outer as IDisposable)?.Dispose(); // runs the finally blocks of the outer enumerators
                return;
            }
            if (Done)
                return;
            if (!more)
            {
                _steps.Pop();
                if (_steps.Count > 0)
                    continue; // the outer enumerator continues in the same frame
                Done = true;
                return;
            }
            switch (top.Current)
            {
                case Wait.Span span:
                    _realTime = ReferenceEquals(span, Wait.Real);
                    _wakeAt = (_realTime ? Time.ExactReal : Time.ExactNow) + span.Length;
                    return;
                case Routine other:
                    _waitsFor = other;
                    return;
                case IEnumerator inner:
                    _steps.Push(inner);
                    continue;
                case null:
                    return;
                case var strange:
                    Log.Warning(_host.GetType().Name, $"A routine yielded {strange.GetType().Name}, which nobody waits for; it goes on in the next frame.");
                    return;
            }
        }
    }
}

internal static class Routines
{
    private static readonly List<Routine> s_all = [];

    public static Routine Start(Component host, IEnumerator steps)
    {
        var routine = new Routine(host, steps);
        if (!host.Alive() || !host.Object.Active)
        {
            Log.Warning(host.GetType().Name, $"'{host.Object?.Name}' is not active, its routine does not start.");
            routine.Stop();
            return routine;
        }
        routine.NextOfHost = host.FirstRoutine;
        host.FirstRoutine = routine;
        routine.Advance();
        if (!routine.Done)
            s_all.Add(routine);
        Trim(host);
        return routine;
    }

    public static void ResumeAll()
    {
        var count = s_all.Count; // routines started during this loop have already run in this frame
        for (var i = 0; i < count; i++)
            s_all[i].Resume();
        s_all.RemoveAll(static routine => routine.Done);
    }

    public static void Clear() => s_all.Clear();

    /// <summary>Removes finished routines from the host's list, which would otherwise keep growing.</summary>
    private static void Trim(Component host)
    {
        Routine? last = null;
        for (var at = host.FirstRoutine; at is not null; at = at.NextOfHost)
        {
            if (!at.Done)
                last = at;
            else if (last is null)
                host.FirstRoutine = at.NextOfHost;
            else
                last.NextOfHost = at.NextOfHost;
        }
    }
}
