namespace Vey.Engine;

/// <summary>Cached access to the data that the platform's modules store in the game's preferences.</summary>
public static class VeyDataCacheManager
{
    private static readonly Dictionary<string, object?> Cache = [];

    public static bool HasKey(string key) => Cache.ContainsKey(key) || Preferences.Has(key);

    public static int GetInt(string key, int defValue)
    {
        if (Cache.TryGetValue(key, out var cached))
            return (int)cached!;
        var value = Preferences.GetInt(key, defValue);
        if (value != defValue)
            Cache[key] = value;
        return value;
    }

    public static string? GetString(string key, string? defValue = null)
    {
        if (Cache.TryGetValue(key, out var cached))
            return (string?)cached;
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

    /// <summary>Stores a value in encrypted form. It is read and deleted like any other value.</summary>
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

    /// <summary>Deletes all preferences, including the game's own settings.</summary>
    public static void Clear()
    {
        Cache.Clear();
        Preferences.DeleteAll();
    }

    internal static void Reload() => Cache.Clear();

    /// <summary>Deletes the key if the value is null or empty.</summary>
    internal static void PutOrDelete(string key, string? value)
    {
        if (string.IsNullOrEmpty(value))
            Delete(key);
        else
            PutString(key, value);
    }
}
