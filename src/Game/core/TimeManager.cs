namespace Bramwick.Core;

/// <summary>
/// A clock in Unix milliseconds whose days and weeks are those of Korea, which knows no summer time;
/// the game's own turn at 00:00 UTC (<see cref="HVT.PlayerTime"/>).
/// As an end of a range, 0 stands for "not set".
/// </summary>
public static class TimeManager
{
    public static readonly DateTime UnixEpoch = DateTime.UnixEpoch;
    public const long KSTOffset = 32_400_000;

    private static long _lastFetchServerTime;
    private static long _lastFetchDeviceTime;
    private static long _deviceNowTime;
    private static long _deviceNowTimeFrameCount = -1;

    public static long NowUnixTime => _lastFetchServerTime + (GetDeviceNowUnixTime() - _lastFetchDeviceTime);

    public static DateTime NowKSTDateTime => UnixTimeToKSTDateTime(NowUnixTime);

    /// <summary>Reads the device's clock once a frame, so that all of a frame happens at one moment.</summary>
    public static long GetDeviceNowUnixTime()
    {
        if (_deviceNowTimeFrameCount != Time.Frame)
        {
            _deviceNowTimeFrameCount = Time.Frame;
            _deviceNowTime = (DateTime.UtcNow - UnixEpoch).Ticks / TimeSpan.TicksPerMillisecond;
        }
        return _deviceNowTime;
    }

    public static void UpdateServerTime(long serverTime)
    {
        if (serverTime <= 0)
            return;
        _lastFetchServerTime = serverTime;
        _lastFetchDeviceTime = GetDeviceNowUnixTime();
    }

    /// <summary>In ticks, as `DateTime` counts.</summary>
    public static long UnixTimeToUTC(long unixTime) => UnixEpoch.Ticks + unixTime * TimeSpan.TicksPerMillisecond;

    public static DateTime UnixTimeToKSTDateTime(long unixTime) => new(UnixTimeToUTC(unixTime + KSTOffset));

    /// <summary>Takes the reading of the given date-time as Korea time, whatever its kind.</summary>
    public static long KSTDateTimeToUnixTime(DateTime kstDateTime) =>
        (kstDateTime.Ticks - UnixEpoch.Ticks) / TimeSpan.TicksPerMillisecond - KSTOffset;

    public static bool InTimeRange(long start, long end) => InTimeRange(start, end, NowUnixTime);

    public static bool InTimeRange(long start, long end, long target) =>
        (start == 0 || target >= start) && (end == 0 || target <= end);

    public static bool IsExpired(long end) => end != 0 && end < NowUnixTime;

    public static bool IsBefore(long unixTime) => unixTime != 0 && NowUnixTime < unixTime;

    public static bool IsToday(long time) => UnixTimeToKSTDateTime(time).Date == NowKSTDateTime.Date;

    public static TimeSpan GetRemainingTime(long target) => GetRemainingTime(NowUnixTime, target);

    public static TimeSpan GetRemainingTime(long @base, long target) => TimeSpan.FromMilliseconds(Math.Max(0, target - @base));

    public static TimeSpan GetElapsedTime(long target) => GetRemainingTime(target, NowUnixTime);

    public static long GetTodayStartTime() => GetTodayStartTime(NowUnixTime);

    public static long GetTodayStartTime(long unixTime) => KSTDateTimeToUnixTime(UnixTimeToKSTDateTime(unixTime).Date);

    public static long GetNextDayChangeTime() => GetNextDayChangeTime(NowUnixTime);

    public static long GetNextDayChangeTime(long unixTime) => KSTDateTimeToUnixTime(UnixTimeToKSTDateTime(unixTime).Date.AddDays(1));

    /// <summary>The next Monday; on a Monday, the one a week later.</summary>
    public static long GetNextWeekChangeTime()
    {
        var today = NowKSTDateTime.Date;
        var days = (8 - (int)today.DayOfWeek) % 7;
        return KSTDateTimeToUnixTime(today.AddDays(days == 0 ? 7 : days));
    }

    public static DateTime GetThisMonthLastDayDateTime()
    {
        var today = NowKSTDateTime;
        return new DateTime(today.Year, today.Month, 1).AddMonths(1).AddDays(-1);
    }
}
