namespace Emberwatch.Engine;

/// <summary>
/// Runs hooks and callbacks so that an exception is logged and the frame continues. The same error is logged at most once
/// a second.
/// </summary>
public static class ExceptionGuard
{
    private const int MaxRememberedErrors = 200;

    private static readonly Dictionary<string, double> s_lastReportTimes = [];

    /// <summary>Returns false if the action has thrown an exception.</summary>
    public static bool Run<T>(T owner, Action<T> action) where T : notnull
    {
        try
        {
            action(owner);
            return true;
        }
        catch (Exception error)
        {
            Report(owner, error);
            return false;
        }
    }

    /// <inheritdoc cref="Run{T}(T, Action{T})"/>
    public static bool Run<T, TArgument>(T owner, TArgument argument, Action<T, TArgument> action) where T : notnull
    {
        try
        {
            action(owner, argument);
            return true;
        }
        catch (Exception error)
        {
            Report(owner, error);
            return false;
        }
    }

    /// <summary>Runs the action for each item of the list. Items added meanwhile are skipped.</summary>
    public static void ForEach<T>(List<T> list, Action<T> action) where T : notnull
    {
        for (int i = 0, count = list.Count; i < count && i < list.Count; i++)
            Run(list[i], action);
    }

    /// <param name="owner">The object or subsystem whose code has failed; the log names it.</param>
    public static void Report(object owner, Exception error)
    {
        var source = owner switch
        {
            Component { Object: { } sceneObject } => $"{owner.GetType().Name} on '{sceneObject.Name}'",
            SceneObject or string => owner.ToString()!,
            Delegate callback => callback.Method.DeclaringType?.Name ?? "Call",
            _ => owner.GetType().Name,
        };
        var text = error.ToString();
        lock (s_lastReportTimes)
        {
            if (s_lastReportTimes.TryGetValue(source + text, out var last) && Time.ExactRealNow - last < 1)
                return;
            if (s_lastReportTimes.Count > MaxRememberedErrors)
                s_lastReportTimes.Clear();
            s_lastReportTimes[source + text] = Time.ExactRealNow;
        }
        Log.Error(source, text);
    }

    internal static void Clear()
    {
        lock (s_lastReportTimes)
            s_lastReportTimes.Clear();
    }
}
