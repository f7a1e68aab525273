using System.Globalization;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Accounts;

public sealed class DayTests : Home
{
    [Theory]
    [InlineData("2026-03-01T15:00", "2026-03-01", "2026-03-08")] // a Sunday
    [InlineData("2026-03-07T23:59", "2026-03-01", "2026-03-08")]
    [InlineData("2026-03-08T00:00", "2026-03-08", "2026-03-15")]
    public void Weeks_begin_on_Sunday(string time, string start, string next)
    {
        var at = Day(time);
        Assert.Equal((Day(start), Day(next)), (PlayerTime.GetStartOfWeek(at), PlayerTime.GetNextStartOfWeek(at, 1)));
        Assert.Equal(at.Date.AddDays(1), PlayerTime.GetNextStartOfDay(at, 1));
    }

    [Fact]
    public void Listeners_hear_of_weeks_before_days_and_one_that_stumbles_stops_nobody()
    {
        HeadlessHost.Run(1.1f);
        var heard = new List<string>();
        Player.Time.RegisterDayListener(EChangeTimeType.Day, _ => throw new InvalidOperationException("stumbled"));
        Player.Time.RegisterDayListener(EChangeTimeType.Day, _ => heard.Add("day"));
        Player.Time.RegisterDayListener(EChangeTimeType.Week, _ => heard.Add("week"));
        HeadlessHost.Run(2);
        Assert.Empty(heard);
        Clock.Now = new DateTimeOffset(Day("2026-03-08"), TimeSpan.Zero);
        HeadlessHost.Run(1.1f);
        Assert.Equal(["week", "day"], heard);
        Assert.Contains(Logged, static line => line.Contains("stumbled"));
        Clock.Now -= TimeSpan.FromDays(1); // the device's clock is set back
        HeadlessHost.Run(1.1f);
        Assert.Equal(["week", "day", "week", "day"], heard);
    }

    [Fact]
    public void Who_comes_back_on_another_day_finds_it_begun()
    {
        var row = Player.DailyMission.GetMissionInfos(EMissionPlace.daily)[0]; // completed by logging in
        Assert.NotNull(Finish(Player.DailyMission.SendRequest_TryCompleteMission(row)));
        Clock.Now += TimeSpan.FromDays(1);
        LogIn();
        Assert.NotNull(Finish(Player.DailyMission.SendRequest_TryCompleteMission(row)));
        var points = Held(CurrencyKey.DailyPoint);
        HeadlessHost.Run(1.1f);
        Assert.Equal((points, true), (Held(CurrencyKey.DailyPoint), Player.DailyMission.IsCompleted(row)));
    }

    [Fact]
    public void A_new_login_ends_the_clocks_of_the_old_one()
    {
        HeadlessHost.Run(1.1f);
        var days = 0;
        Player.Time.RegisterDayListener(EChangeTimeType.Day, _ => days++);
        LogIn();
        Clock.Now += TimeSpan.FromDays(1);
        HeadlessHost.Run(3);
        Assert.Equal(0, days);
    }

    private static DateTime Day(string text) => DateTime.Parse(text, CultureInfo.InvariantCulture);
}
