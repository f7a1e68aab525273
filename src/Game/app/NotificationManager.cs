using Newtonsoft.Json;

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

/// <summary>
/// Reminders through the desktop's own notices, for a player who has turned to something else. A desktop wakes nobody for
/// a game that is closed: what falls due meanwhile has shown itself in the game by then.
/// </summary>
public abstract class NotificationManagerBase<T> : Singleton<T> where T : class, new()
{
    private const string Kept = "local_push_scheduled";

    private static readonly TimeSpan s_night = TimeSpan.FromHours(21);
    private static readonly TimeSpan s_morning = TimeSpan.FromHours(8);

    private int _lastId;
    private int _watch;

    public List<ScheduledNotification> Scheduled { get; } = [];

    /// <summary>Takes up the reminders of the last run that are still to come.</summary>
    public void Init()
    {
        foreach (var reminder in Read())
            if (reminder.FireTime > DateTime.Now && !Scheduled.Exists(it => it.Id == reminder.Id))
                Scheduled.Add(reminder);
        _lastId = Scheduled.Select(static it => it.Id).Append(_lastId).Max();
        Watch(++_watch).Forget();
    }

    /// <summary>The reminders were another player's.</summary>
    public void Clear()
    {
        Scheduled.Clear();
        Keep();
    }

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
        Keep();
    }

    public void RemoveScheduleNotification(int identifier)
    {
        if (Scheduled.RemoveAll(it => it.Id == identifier) > 0)
            Keep();
    }

    /// <summary>Shows what is due now, unless the player is looking at the game anyway.</summary>
    private void ShowDue(DateTime now)
    {
        foreach (var reminder in Scheduled.FindAll(it => it.FireTime <= now))
        {
            RemoveScheduleNotification(reminder.Id);
            if (!App.IsFocused && GameSettings.Notification)
                Device.Notify(reminder.Title, reminder.Text);
        }
    }

    private async Task Watch(int turn)
    {
        while (ReferenceEquals(Instance, this) && turn == _watch)
        {
            ShowDue(DateTime.Now);
            await Async.RealDelay(1);
        }
    }

    private void Keep() => Preferences.SetText(Kept, JsonConvert.SerializeObject(Scheduled));

    private static List<ScheduledNotification> Read()
    {
        try
        {
            return JsonConvert.DeserializeObject<List<ScheduledNotification>>(Preferences.GetText(Kept, "[]")) ?? [];
        }
        catch (JsonException)
        {
            return [];
        }
    }
}

public sealed class NotificationManager_HVT : NotificationManagerBase<NotificationManager_HVT>
{
    /// <summary>Where the number of the last reminder of a kind is kept.</summary>
    public static PlayerPrefsInt GetLocalPushId(ENotificationContent content, int idx) =>
        new($"local_push_{content}_{(int)content + idx}", (int)content + idx);
}
