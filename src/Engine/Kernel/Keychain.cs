using Newtonsoft.Json;

namespace Emberwatch.Engine;

/// <summary>
/// Secrets of this device, enciphered in a file of their own: they outlive <see cref="Preferences.DeleteAll"/>.
/// A change lies on the disk when the call returns.
/// </summary>
public static class Keychain
{
    private const string FileName = "keychain.json";

    private static Dictionary<string, string>? s_seals;
    private static string s_path = "";
    private static bool s_isClosed;

    /// <summary>Null when there is none, or none that this device can open.</summary>
    public static string? Get(string name) => Seals.TryGetValue(name, out var seal) ? DeviceKey.Open(seal, name) : null;

    public static void Set(string name, string? secret)
    {
        if (secret is null ? !Seals.Remove(name) : Get(name) == secret)
            return;
        if (secret is not null)
            Seals[name] = DeviceKey.Seal(secret, name);
        if (s_isClosed || DeviceKey.IsClosed)
            return; // what can't be read today is worth keeping for tomorrow
        Storage.WriteAtomic(s_path, System.Text.Encoding.UTF8.GetBytes(JsonConvert.SerializeObject(Seals, Formatting.Indented)), secret: true);
    }

    /// <summary>Reads the file again at the next use.</summary>
    internal static void Reload() => s_seals = null;

    /// <summary>The player's folder may be another one from now on.</summary>
    private static Dictionary<string, string> Seals
    {
        get
        {
            var path = Storage.PathOf(FileName);
            if (s_seals is null || s_path != path)
                (s_path, s_seals) = (path, Read(path));
            return s_seals;
        }
    }

    private static Dictionary<string, string> Read(string path)
    {
        s_isClosed = false;
        try
        {
            var seals = File.Exists(path) ? JsonConvert.DeserializeObject<Dictionary<string, string?>>(File.ReadAllText(path)) ?? [] : [];
            return seals.Where(static it => it.Value is not null).ToDictionary(static it => it.Key, static it => it.Value!);
        }
        catch (JsonException error)
        {
            Log.Error("Keychain", $"{path} is damaged ({error.Message}); this device signs in anew.");
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error("Keychain", $"{path} can't be read ({error.Message}); this device signs in anew until it can, and nothing is written over it.");
            s_isClosed = true;
        }
        return [];
    }
}
