namespace HVT;

public enum EChangeTimeType
{
    Day = 0,
    Week = 1,
}

/// <summary>
/// Notifies listeners when a new day or week starts. Days are UTC dates, weeks start on Sunday. Setting back the clock to an
/// earlier date also starts a new day.
/// </summary>
public sealed class PlayerTime
{
    private readonly List<Action<DateTime>> m_dayChangeListener = [];
    private readonly List<Action<DateTime>> m_weekChangeListener = [];
    private DateTime m_prevTime;

    public void Init() => m_prevTime = Player.DbContext.Common.Entity.lastPlayTime;

    /// <summary>Checks for a new day immediately, and then every second.</summary>
    public void StartTimer()
    {
        UpdateTime();
        Player.RunEverySecond(UpdateTime);
    }

    public void RegisterDayListener(EChangeTimeType type, Action<DateTime> listener) => GetListeners(type)?.Add(listener);

    public void Unregister(EChangeTimeType type, Action<DateTime> listener) => GetListeners(type)?.Remove(listener);

    public void UpdateTime()
    {
        var now = ServerTime.UtcNow;
        var prev = m_prevTime;
        m_prevTime = now;
        if (!AreSameWeek(prev, now))
            NotifyListeners(m_weekChangeListener, now);
        if (AreSameDay(prev, now))
            return;
        NotifyListeners(m_dayChangeListener, now);
        Player.DbContext.Common.Entity.lastPlayTime = now;
        Player.DbContext.SaveChanges(false).Forget();
    }

    public bool IsSameDayWithServerTime(DateTime time) => AreSameDay(ServerTime.UtcNow, time);

    /// <summary>When the daily purchase limits are reset.</summary>
    public DateTime GetDayRefreshTime() => GetNextStartOfDay(ServerTime.UtcNow, 1);

    public static DateTime GetStartOfDay(DateTime time) => time.Date;

    public static DateTime GetStartOfWeek(DateTime time) => time.Date.AddDays(-(int)time.DayOfWeek);

    public static DateTime GetNextStartOfDay(DateTime time, int days) => GetStartOfDay(time).AddDays(days);

    public static DateTime GetNextStartOfWeek(DateTime time, int weeks) => GetStartOfWeek(time).AddDays(7 * weeks);

    public static bool AreSameDay(DateTime a, DateTime b) => GetStartOfDay(a) == GetStartOfDay(b);

    public static bool AreSameWeek(DateTime a, DateTime b) => GetStartOfWeek(a) == GetStartOfWeek(b);

    /// <summary>
    /// Replaces a start time in the future with the current time. Otherwise, a timer would stop when the device's clock is set
    /// back.
    /// </summary>
    public static void ClampToNow(ref DateTime start)
    {
        if (start > ServerTime.UtcNow)
            start = ServerTime.UtcNow;
    }

    private List<Action<DateTime>>? GetListeners(EChangeTimeType type) => type switch
    {
        EChangeTimeType.Day => m_dayChangeListener,
        EChangeTimeType.Week => m_weekChangeListener,
        _ => null,
    };

    /// <summary>Calls all listeners, even if one of them throws.</summary>
    private static void NotifyListeners(List<Action<DateTime>> listeners, DateTime now)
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
