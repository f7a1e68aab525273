namespace HVT;

public enum EChangeTimeType
{
    Day = 0,
    Week = 1,
}

/// <summary>
/// Tells the features when a new day or week has begun. Days are dates in UTC, weeks begin on Sunday. A change of date
/// in either direction counts.
/// </summary>
public sealed class PlayerTime
{
    private readonly List<Action<DateTime>> m_dayChangeListener = [];
    private readonly List<Action<DateTime>> m_weekChangeListener = [];
    private DateTime m_prevTime;

    public void Init() => m_prevTime = Player.DbContext.Common.Entity.lastPlayTime;

    /// <summary>Those who come back on another day find the new one.</summary>
    public void StartTimer()
    {
        UpdateTime();
        Player.EverySecond(UpdateTime);
    }

    public void RegisterDayListener(EChangeTimeType type, Action<DateTime> listener) => ListenersOf(type)?.Add(listener);

    public void Unregister(EChangeTimeType type, Action<DateTime> listener) => ListenersOf(type)?.Remove(listener);

    public void UpdateTime()
    {
        var now = ServerTime.UtcNow;
        var prev = m_prevTime;
        m_prevTime = now;
        if (!AreSameWeek(prev, now))
            Tell(m_weekChangeListener, now);
        if (AreSameDay(prev, now))
            return;
        Tell(m_dayChangeListener, now);
        Player.DbContext.Common.Entity.lastPlayTime = now;
        Player.DbContext.SaveChanges(false).Forget();
    }

    public bool IsSameDayWithServerTime(DateTime time) => AreSameDay(ServerTime.UtcNow, time);

    /// <summary>When the daily limits of products begin anew.</summary>
    public DateTime GetDayRefreshTime() => GetNextStartOfDay(ServerTime.UtcNow, 1);

    public static DateTime GetStartOfDay(DateTime time) => time.Date;

    public static DateTime GetStartOfWeek(DateTime time) => time.Date.AddDays(-(int)time.DayOfWeek);

    public static DateTime GetNextStartOfDay(DateTime time, int days) => GetStartOfDay(time).AddDays(days);

    public static DateTime GetNextStartOfWeek(DateTime time, int weeks) => GetStartOfWeek(time).AddDays(7 * weeks);

    public static bool AreSameDay(DateTime a, DateTime b) => GetStartOfDay(a) == GetStartOfDay(b);

    public static bool AreSameWeek(DateTime a, DateTime b) => GetStartOfWeek(a) == GetStartOfWeek(b);

    /// <summary>What began later than now, because the device's clock was set back, would stand still until then.</summary>
    public static void MendStart(ref DateTime start)
    {
        if (start > ServerTime.UtcNow)
            start = ServerTime.UtcNow;
    }

    private List<Action<DateTime>>? ListenersOf(EChangeTimeType type) => type switch
    {
        EChangeTimeType.Day => m_dayChangeListener,
        EChangeTimeType.Week => m_weekChangeListener,
        _ => null,
    };

    /// <summary>One feature that stumbles must not take the new day from the others.</summary>
    private static void Tell(List<Action<DateTime>> listeners, DateTime now)
    {
        foreach (var listener in listeners.ToArray())
            try
            {
                listener(now);
            }
            catch (Exception error)
            {
                Log.Error("PlayerTime", error);
            }
    }
}
