using System.Collections;

namespace Emberwatch.Engine;

/// <summary>
/// What a routine may yield. <c>yield return null</c> waits for the next frame, another
/// <see cref="IEnumerator"/> or <see cref="Routine"/> until that one has ended.
/// A wait takes at least one frame, and what it oversleeps is not carried over.
/// </summary>
public static class Wait
{
    // The scheduler reads a wait the moment it is yielded, so two shared ones serve all.
    internal static readonly Span Scaled = new(), Real = new();

    /// <summary>Yield it at once; it can't be kept.</summary>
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

/// <summary>Steps that go on over several frames, owned by a component.</summary>
public sealed class Routine
{
    private readonly Component _host;
    private readonly Stack<IEnumerator> _steps = new();
    private double _wakeAt;
    private int _frame; // of the last step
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
                    (outer as IDisposable)?.Dispose(); // what they wanted to do "finally" is done
                return;
            }
            if (Done)
                return;
            if (!more)
            {
                _steps.Pop();
                if (_steps.Count > 0)
                    continue; // the outer one goes on in the same frame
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
        var count = s_all.Count; // those started from here on have had their step
        for (var i = 0; i < count; i++)
            s_all[i].Resume();
        s_all.RemoveAll(static routine => routine.Done);
    }

    public static void Clear() => s_all.Clear();

    /// <summary>Forgets the host's ended routines, so that a long life does not collect them.</summary>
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
