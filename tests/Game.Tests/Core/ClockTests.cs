using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Core;

public class ClockTests
{
    private static long GetUnixTime(int day, int hour, int minute = 0, int second = 0, int ms = 0) =>
        new DateTimeOffset(2024, 1, day, hour, minute, second, ms, TimeSpan.Zero).ToUnixTimeMilliseconds();

    [Fact]
    public void Days_change_at_midnight_in_Korea()
    {
        var day = TimeSpan.FromDays(1).TotalMilliseconds;
        Assert.Equal(GetUnixTime(1, 15), TimeManager.GetNextDayChangeTime(GetUnixTime(1, 14, 59, 59, 999)));
        Assert.Equal(GetUnixTime(1, 15) + day, TimeManager.GetNextDayChangeTime(GetUnixTime(1, 15)));
        Assert.Equal(GetUnixTime(1, 15), TimeManager.GetTodayStartTime(GetUnixTime(2, 14)));
        Assert.Equal(new DateTime(2024, 1, 2), TimeManager.UnixTimeToKSTDateTime(GetUnixTime(1, 15)));
    }

    [Theory]
    [InlineData(1, 15, 7)] // Tuesday 00:00 in Korea
    [InlineData(7, 14, 7)] // Sunday
    [InlineData(7, 15, 14)] // Monday 00:00: a week later
    [InlineData(6, 3, 7)] // Saturday
    public void Weeks_change_on_Monday(int day, int hour, int dayBeforeMonday)
    {
        HeadlessHost.Reset();
        HeadlessHost.RunFrames(1);
        TimeManager.UpdateServerTime(GetUnixTime(day, hour));
        Assert.Equal(GetUnixTime(dayBeforeMonday, 15), TimeManager.GetNextWeekChangeTime());
        Assert.Equal(new DateTime(2024, 1, 31), TimeManager.GetThisMonthLastDayDateTime());
        Assert.True(TimeManager.IsToday(GetUnixTime(day, hour) + 1));
        TimeManager.UpdateServerTime(TimeManager.GetDeviceNowUnixTime());
    }

    [Fact]
    public void A_zero_leaves_a_time_range_open()
    {
        Assert.True(TimeManager.InTimeRange(0, 0, 5) && TimeManager.InTimeRange(5, 9, 5) && TimeManager.InTimeRange(5, 9, 9));
        Assert.False(TimeManager.InTimeRange(5, 9, 10) || TimeManager.InTimeRange(5, 0, 4) || TimeManager.IsExpired(0) || TimeManager.IsBefore(0));
        Assert.Equal((TimeSpan.Zero, TimeSpan.FromMilliseconds(3)), (TimeManager.GetRemainingTime(9, 5), TimeManager.GetRemainingTime(5, 8)));
    }

    [Fact]
    public void A_ban_message_is_parsed_or_ignored()
    {
        Assert.Null(BanErrorInfo.Create("not json"));
        Assert.Null(BanErrorInfo.Create(""));
        var ban = BanErrorInfo.Create("{\"description\":\"bots\",\"feature_limit_list\":[\"rank\"]}")!;
        Assert.Equal(("bots", "rank", 0L), (ban.description, ban.feature_limit_list!.Single(), ban.ban_end_unix_milli));
    }
}
