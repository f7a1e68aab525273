namespace Vey.Engine;

/// <summary>Settings of the platform's modules, from the text asset "VeySettings". Each line contains a key and a value.</summary>
public sealed class VeySettings
{
    private const string AssetName = "VeySettings";

    private static VeySettings? s_instance;

    private readonly Dictionary<string, string> data = [];

    private static event Action? OnChange;

    public static VeySettings Instance => s_instance ??= NullableInstance ?? new VeySettings();

    public static VeySettings? NullableInstance => s_instance ??= ResourceManager.LoadAsset<string>(AssetName) is { } text ? Parse(text) : null;

    public static IReadOnlyDictionary<string, string> Data => Instance.data;

    public static string? Get(string key) => Instance.data.GetValueOrDefault(key);

    public static bool ContainsKey(string key) => Instance.data.ContainsKey(key);

    /// <summary>Changes a setting until the program ends. It is not saved.</summary>
    public static void Set(string key, string? value)
    {
        if (value is null || Get(key) == value)
            return;
        Instance.data[key] = value;
        OnChange?.Invoke();
    }

    public static void RegisterChangeEventCallback(Action callback) => OnChange += callback;

    public static void UnregisterChangeEventCallback(Action callback) => OnChange -= callback;

    internal static bool GetFlag(string key, bool defaultValue) => bool.Parse(Get(key) ?? defaultValue.ToString());

    internal static void SetFlag(string key, bool value) => Set(key, value.ToString());

    internal static void Reload() => s_instance = null;

    /// <summary>If a key occurs twice, the last value is used.</summary>
    internal static VeySettings Parse(string text)
    {
        var settings = new VeySettings();
        foreach (var line in text.Split('\n', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries))
            if (line.Split(' ', 2, StringSplitOptions.TrimEntries) is [var key, var value])
                settings.data[key] = value;
        return settings;
    }
}
