using Newtonsoft.Json;

namespace HVT;

/// <summary>Notification types. The values are placeholder ids, which no scheduled notification has.</summary>
public enum ENotificationContent
{
    Expedition = 1000,
    Relic = 1100,
    Patrol = 1200,
    Energy = 1300,
}

/// <summary>A notification to show at a certain local time.</summary>
public sealed record ScheduledNotification(int Id, string Title, string Text, DateTime FireTime);

/// <summary>
/// Schedules desktop notifications, which appear while the player uses another window. Notifications that fall due
/// while the game is closed are dropped.
/// </summary>
public abstract class NotificationManagerBase<T> : Singleton<T> where T : class, new()
{
    private const string PreferenceKey = "local_push_scheduled";

    private static readonly TimeSpan s_nightStart = TimeSpan.FromHours(21);
    private static readonly TimeSpan s_nightEnd = TimeSpan.FromHours(8);

    private int _lastId;
    private int _loopId;

    public List<ScheduledNotification> ScheduledNotifications { get; } = [];

    /// <summary>Restores the pending notifications of the last session.</summary>
    public void Init()
    {
        foreach (var notification in Load())
            if (notification.FireTime > DateTime.Now && !ScheduledNotifications.Exists(it => it.Id == notification.Id))
                ScheduledNotifications.Add(notification);
        _lastId = ScheduledNotifications.Select(static it => it.Id).Append(_lastId).Max();
        RunNotificationLoop(++_loopId).Forget();
    }

    /// <summary>Cancels all notifications. Called when the player logs out or switches accounts.</summary>
    public void Clear()
    {
        ScheduledNotifications.Clear();
        Save();
    }

    /// <summary>
    /// Schedules a notification and cancels the previous one, whose id is stored in <paramref name="id"/>. Times at night are
    /// postponed to the morning.
    /// </summary>
    public void SendNotification(string title, string text, DateTime fireTime, PlayerPrefsInt id)
    {
        if (!GameSettings.Notification)
            return;
        RemoveScheduleNotification(id);
        if (fireTime.TimeOfDay >= s_nightStart)
            fireTime = fireTime.Date.AddDays(1) + s_nightEnd;
        else if (fireTime.TimeOfDay < s_nightEnd)
            fireTime = fireTime.Date + s_nightEnd;
        // Ids up to 10000 are reserved for the placeholders in ENotificationContent.
        _lastId = Math.Max(_lastId, Math.Max(id, 10000)) + 1;
        ScheduledNotifications.Add(new ScheduledNotification(_lastId, title, text, fireTime));
        id.Value = _lastId;
        Save();
    }

    public void RemoveScheduleNotification(int identifier)
    {
        if (ScheduledNotifications.RemoveAll(it => it.Id == identifier) > 0)
            Save();
    }

    /// <summary>Shows the notifications that are due, or drops them if the game has the focus.</summary>
    private void ShowDueNotifications(DateTime now)
    {
        foreach (var notification in ScheduledNotifications.FindAll(it => it.FireTime <= now))
        {
            RemoveScheduleNotification(notification.Id);
            if (!App.IsFocused && GameSettings.Notification)
                Device.ShowNotification(notification.Title, notification.Text);
        }
    }

    private async Task RunNotificationLoop(int loopId)
    {
        while (ReferenceEquals(Instance, this) && loopId == _loopId)
        {
            ShowDueNotifications(DateTime.Now);
            await Task.Delay(1000); // not Async.RealDelay, which stops while the window is minimized
        }
    }

    private void Save() => Preferences.SetText(PreferenceKey, JsonConvert.SerializeObject(ScheduledNotifications));

    private static List<ScheduledNotification> Load()
    {
        try
        {
            return JsonConvert.DeserializeObject<List<ScheduledNotification>>(Preferences.GetText(PreferenceKey, "[]")) ?? [];
        }
        catch (JsonException)
        {
            return [];
        }
    }
}

public sealed class NotificationManager_HVT : NotificationManagerBase<NotificationManager_HVT>
{
    /// <summary>Returns the preference that stores the id of the last notification of this type and slot.</summary>
    public static PlayerPrefsInt GetLocalPushId(ENotificationContent content, int idx) =>
        new($"local_push_{content}_{(int)content + idx}", (int)content + idx);
}
