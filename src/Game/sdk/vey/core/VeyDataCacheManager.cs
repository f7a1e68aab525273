namespace Vey.Engine;

/// <summary>What the platform's modules remember, among the game's own preferences.</summary>
public static class VeyDataCacheManager
{
    private static readonly Dictionary<string, object?> Cache = [];

    public static bool HasKey(string key) => Cache.ContainsKey(key) || Preferences.Has(key);

    public static int GetInt(string key, int defValue)
    {
        if (Cache.TryGetValue(key, out var known))
            return (int)known!;
        var value = Preferences.GetInt(key, defValue);
        if (value != defValue)
            Cache[key] = value;
        return value;
    }

    public static string? GetString(string key, string? defValue = null)
    {
        if (Cache.TryGetValue(key, out var known))
            return (string?)known;
        var value = Preferences.Has(key) ? Preferences.GetText(key) : defValue;
        if (!string.IsNullOrEmpty(value) && value != defValue)
            Cache[key] = value;
        return value;
    }

    public static void PutInt(string key, int value)
    {
        Cache[key] = value;
        Preferences.SetInt(key, value);
    }

    public static void PutString(string key, string value)
    {
        Cache[key] = value;
        Preferences.SetText(key, value);
    }

    /// <summary>Lies on the disk only enciphered; read, deleted and wiped like any other.</summary>
    public static void PutSecret(string key, string value)
    {
        Cache[key] = value;
        Preferences.SetSecret(key, value);
    }

    public static void Delete(string key)
    {
        Cache.Remove(key);
        Preferences.Delete(key);
    }

    /// <summary>Everything goes, the game's own settings included.</summary>
    public static void Clear()
    {
        Cache.Clear();
        Preferences.DeleteAll();
    }

    internal static void Reload() => Cache.Clear();

    /// <summary>Null or an empty text leaves no key behind.</summary>
    internal static void PutOrDelete(string key, string? value)
    {
        if (string.IsNullOrEmpty(value))
            Delete(key);
        else
            PutString(key, value);
    }
}
