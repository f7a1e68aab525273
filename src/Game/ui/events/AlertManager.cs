using Newtonsoft.Json;

namespace HVT;

/// <summary>Kinds of notification dots.</summary>
public enum eAlertType
{
    Mail = 10,
    Notification = 11,
    Mission_Daily = 20,
    Mission_Weekly = 21,
    Attend = 30,
    AttendWelcome = 31,
    PatrolBoost = 40,
    PatrolNormal = 41,
    Shop = 50,
    Profile = 60,
    AccessoryHighTier = 70,
    AccessoryLevelUp = 71,
    AccessoryMerge = 72,
    StageReward = 90,
    Bag = 100,
    Dungeon = 110,
    Challenge = 120,
    Character = 130,
    MyRoom = 200,
    Camp_Research = 201,
    Camp_Growth = 211,
    Camp_Expedition = 221,
    Package_Beginner = 1001,
    Package_Growth = 1002,
}

/// <summary>
/// State of the notification dots. It is recalculated from the player's data after each start, except for
/// custom alerts such as "profile_101", which are saved in the preferences.
/// </summary>
public static class AlertManager
{
    private const string PreferenceKey = "CustomAlerts";

    private static readonly HashSet<eAlertType> _alertList = [];
    private static Dictionary<string, bool> CustomAlerts = [];
    private static bool _init;

    public static event Action<eAlertType, bool>? OnAlertChanged;

    public static bool GetAlert(eAlertType type) => _alertList.Contains(type);

    public static void SetAlert(eAlertType type, bool active)
    {
        if (active ? _alertList.Add(type) : _alertList.Remove(type))
            OnAlertChanged?.Invoke(type, active);
    }

    public static bool GetCustomAlert(string key)
    {
        EnsureInit();
        return CustomAlerts.GetValueOrDefault(key);
    }

    public static void SetCustomAlert(string key, bool value)
    {
        EnsureInit();
        CustomAlerts[key] = value;
        Preferences.SetText(PreferenceKey, JsonConvert.SerializeObject(CustomAlerts));
    }

    private static void EnsureInit()
    {
        if (_init)
            return;
        _init = true;
        var json = Preferences.GetText(PreferenceKey);
        if (json.Length == 0)
            return;
        try
        {
            CustomAlerts = JsonConvert.DeserializeObject<Dictionary<string, bool>>(json) ?? [];
        }
        catch (JsonException error)
        {
            Log.Error("AlertManager", $"The saved alerts are damaged and were reset: {error.Message}");
        }
    }

    /// <summary>
    /// Clears all notification dots. Those saved in the preferences (custom alerts) are loaded again at their next use.
    /// </summary>
    internal static void Clear()
    {
        _alertList.Clear();
        CustomAlerts = [];
        _init = false;
    }
}

/// <summary>
/// Shows a notification dot while any of its alerts is set. The dot must be active in the template, or it never
/// starts listening.
/// </summary>
public sealed class AlertActivator : Component
{
    public List<eAlertType> alerts = [];
    public SceneObject? objAlert;

    protected override void OnCreate()
    {
        if (alerts.Count == 0)
        {
            DestroyNow();
            return;
        }
        AlertManager.OnAlertChanged += OnAlertChanged;
        Refresh();
    }

    protected override void OnDestroy() => AlertManager.OnAlertChanged -= OnAlertChanged;

    public void Refresh() => Object.SetActive(alerts.Exists(AlertManager.GetAlert));

    private void OnAlertChanged(eAlertType type, bool active)
    {
        if (alerts.Contains(type))
            Refresh();
    }
}
