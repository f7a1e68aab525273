namespace Bramwick.Core;

/// <summary>
/// Time in Unix milliseconds. Days and weeks start at midnight in Korea (KST, UTC+9), unlike the daily reset of missions and
/// shops at 00:00 UTC (<see cref="HVT.PlayerTime"/>). In time ranges, 0 means "not set".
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

    /// <summary>Reads the device's clock once per frame, so that the time doesn't change within a frame.</summary>
    public static long GetDeviceNowUnixTime()
    {
        if (_deviceNowTimeFrameCount != Time.FrameCount)
        {
            _deviceNowTimeFrameCount = Time.FrameCount;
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

    /// <summary>Converts Unix milliseconds to <see cref="DateTime.Ticks"/>.</summary>
    public static long UnixTimeToUTC(long unixTime) => UnixEpoch.Ticks + unixTime * TimeSpan.TicksPerMillisecond;

    public static DateTime UnixTimeToKSTDateTime(long unixTime) => new(UnixTimeToUTC(unixTime + KSTOffset));

    /// <summary>Converts a date in KST to Unix milliseconds. Ignores DateTime.Kind.</summary>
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

    /// <summary>Returns the start of the next Monday. On a Monday, that is the Monday of the following week.</summary>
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
