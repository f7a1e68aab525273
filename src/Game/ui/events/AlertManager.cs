using Newtonsoft.Json;

namespace HVT;

/// <summary>What a red dot can stand for.</summary>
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
/// Which red dots are on. The player's records set the kinds anew after each start; flags with a name of their own
/// ("profile_101") are remembered.
/// </summary>
public static class AlertManager
{
    private const string Preference = "CustomAlerts";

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
        Preferences.SetText(Preference, JsonConvert.SerializeObject(CustomAlerts));
    }

    private static void EnsureInit()
    {
        if (_init)
            return;
        _init = true;
        var saved = Preferences.GetText(Preference);
        if (saved.Length == 0)
            return;
        try
        {
            CustomAlerts = JsonConvert.DeserializeObject<Dictionary<string, bool>>(saved) ?? [];
        }
        catch (JsonException error)
        {
            Log.Error("AlertManager", $"The saved alerts are damaged and begin anew: {error.Message}");
        }
    }

    /// <summary>Another player follows. What is remembered of him is read when it is asked for.</summary>
    internal static void Forget()
    {
        _alertList.Clear();
        CustomAlerts = [];
        _init = false;
    }
}

/// <summary>Sits on a red dot and shows it while any of its kinds is on. The dot has to start active.</summary>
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
