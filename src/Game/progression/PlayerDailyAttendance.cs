/*
 * Holds the save-backed state of two login calendars and keeps their alerts up to date. Init has
 * to run first, with the save loaded, because it creates both caches; a day change then only
 * refreshes the alerts.
 */
namespace HVT;

/// <summary>The two calendars with daily login rewards: one that repeats every seven days, and one for new players.</summary>
public sealed class PlayerDailyAttendance
{
    public AttendSystemCache DailyAttend { get; private set; } = null!;
    public AttendSystemCache WelcomeAttend { get; private set; } = null!;

    public int LastOrder => DailyAttend.data.lastOrder;

    public void Init()
    {
        var save = Player.DbContext;
        DailyAttend = new(EAttendType.loop, save.Attendance.Entity, EUnlockContent.daily_attend, eAlertType.Attend);
        WelcomeAttend = new(EAttendType.welcome, save.WelcomeAttendance.Entity, EUnlockContent.daily_attendWelcome, eAlertType.AttendWelcome);
        // Registered after both caches exist, because the callback uses them.
        Player.Time.RegisterDayListener(EChangeTimeType.Day, OnDayChanged);
        UpdateAlert();
    }

    public void OnDayChanged(DateTime now) => UpdateAlert();

    public void UpdateAlert()
    {
        DailyAttend.UpdateAlert();
        WelcomeAttend.UpdateAlert();
    }
}
