namespace HVT;

/// <summary>What the player is reminded of, and the first number of its reminders.</summary>
public enum ENotificationContent
{
    Expedition = 1000,
    Relic = 1100,
    Patrol = 1200,
    Energy = 1300,
}

/// <summary>A reminder that the device shows when its time has come. Times are local.</summary>
public sealed record ScheduledNotification(int Id, string Title, string Text, DateTime FireTime);

/// <summary>Reminders while the game is closed. A desktop shows none, but keeps which there would be.</summary>
public abstract class NotificationManagerBase<T> : Singleton<T> where T : class, new()
{
    private static readonly TimeSpan s_night = TimeSpan.FromHours(21);
    private static readonly TimeSpan s_morning = TimeSpan.FromHours(8);

    private int _lastId;

    public List<ScheduledNotification> Scheduled { get; } = [];

    /// <summary>Takes the place of the earlier reminder of the same kind. Nobody is woken up: the night moves to the morning.</summary>
    public void SendNotification(string title, string text, DateTime fireTime, PlayerPrefsInt id)
    {
        if (!GameSettings.Notification)
            return;
        RemoveScheduleNotification(id);
        if (fireTime.TimeOfDay >= s_night)
            fireTime = fireTime.Date.AddDays(1) + s_morning;
        else if (fireTime.TimeOfDay < s_morning)
            fireTime = fireTime.Date + s_morning;
        // Above what the kinds begin with, so that none is taken for another's first.
        _lastId = Math.Max(_lastId, Math.Max(id, 10000)) + 1;
        Scheduled.Add(new ScheduledNotification(_lastId, title, text, fireTime));
        id.Value = _lastId;
    }

    public void RemoveScheduleNotification(int identifier) => Scheduled.RemoveAll(it => it.Id == identifier);
}

public sealed class NotificationManager_HVT : NotificationManagerBase<NotificationManager_HVT>
{
    /// <summary>Where the number of the last reminder of a kind is kept.</summary>
    public static PlayerPrefsInt GetLocalPushId(ENotificationContent content, int idx) =>
        new($"local_push_{content}_{(int)content + idx}", (int)content + idx);
}
