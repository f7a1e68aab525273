/*
 * Tests how the game divides time into days and weeks and what happens when the clock reaches
 * another day. The date calculations are called directly. The other tests move Clock and then let
 * the game run, because a change of day takes effect while frames run or at a login. The base
 * class has already logged in a player on Wednesday, 4 March 2026, at noon, so the next week
 * begins on Sunday the 8th.
 */
using System.Globalization;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Accounts;

public sealed class PlayerTimeTests : PlayerTestBase
{
    /// <summary>
    /// The last two rows are a minute apart: Saturday 23:59 still belongs to the week of 1 March,
    /// Sunday 00:00 starts the next.
    /// </summary>
    [Theory]
    [InlineData("2026-03-01T15:00", "2026-03-01", "2026-03-08")] // a Sunday
    [InlineData("2026-03-07T23:59", "2026-03-01", "2026-03-08")]
    [InlineData("2026-03-08T00:00", "2026-03-08", "2026-03-15")]
    public void Weeks_begin_on_Sunday(string time, string start, string next)
    {
        var date = ParseDate(time);
        Assert.Equal((ParseDate(start), ParseDate(next)), (PlayerTime.GetStartOfWeek(date), PlayerTime.GetNextStartOfWeek(date, 1)));
        Assert.Equal(date.Date.AddDays(1), PlayerTime.GetNextStartOfDay(date, 1));
    }

    [Fact]
    public void Week_listeners_are_notified_before_day_listeners_even_if_one_throws()
    {
        HeadlessHost.RunFor(1.1f);
        var notifications = new List<string>();
        // Registered first and throws, so "day" arrives only if the exception doesn't end the
        // round. "week" is registered last but expected first.
        Player.Time.RegisterDayListener(EChangeTimeType.Day, _ => throw new InvalidOperationException("stumbled"));
        Player.Time.RegisterDayListener(EChangeTimeType.Day, _ => notifications.Add("day"));
        Player.Time.RegisterDayListener(EChangeTimeType.Week, _ => notifications.Add("week"));
        HeadlessHost.RunFor(2);
        Assert.Empty(notifications);
        Clock.Now = new DateTimeOffset(ParseDate("2026-03-08"), TimeSpan.Zero);
        HeadlessHost.RunFor(1.1f);
        Assert.Equal(["week", "day"], notifications);
        Assert.Contains(LogLines, static line => line.Contains("stumbled"));
        // Going from Sunday the 8th back to Saturday the 7th changes both the day and the week, so
        // both listeners are notified again.
        Clock.Now -= TimeSpan.FromDays(1); // the device's clock is set back
        HeadlessHost.RunFor(1.1f);
        Assert.Equal(["week", "day", "week", "day"], notifications);
    }

    [Fact]
    public void A_login_on_another_day_resets_the_daily_missions_once()
    {
        var row = Player.DailyMission.GetMissionInfos(EMissionPlace.daily)[0]; // completed by logging in
        Assert.NotNull(Finish(Player.DailyMission.SendRequest_TryCompleteMission(row)));
        Clock.Now += TimeSpan.FromDays(1);
        LogIn();
        Assert.NotNull(Finish(Player.DailyMission.SendRequest_TryCompleteMission(row)));
        var points = GetBalance(CurrencyKey.DailyMissionPoint);
        // Lets the running game notice the new day too. A second reset here would make the claimed
        // mission open again.
        HeadlessHost.RunFor(1.1f);
        Assert.Equal((points, true), (GetBalance(CurrencyKey.DailyMissionPoint), Player.DailyMission.IsCompleted(row)));
    }

    [Fact]
    public void A_new_login_removes_the_listeners_of_the_previous_one()
    {
        HeadlessHost.RunFor(1.1f);
        var notificationCount = 0;
        Player.Time.RegisterDayListener(EChangeTimeType.Day, _ => notificationCount++);
        LogIn();
        Clock.Now += TimeSpan.FromDays(1);
        HeadlessHost.RunFor(3);
        Assert.Equal(0, notificationCount);
    }

    private static DateTime ParseDate(string text) => DateTime.Parse(text, CultureInfo.InvariantCulture);
}
