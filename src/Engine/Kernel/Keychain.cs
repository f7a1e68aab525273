using Newtonsoft.Json;

namespace Emberwatch.Engine;

/// <summary>
/// Encrypted storage for secrets of this device. Has its own file, so that <see cref="Preferences.DeleteAll"/> doesn't delete
/// them. Changes are written to disk immediately.
/// </summary>
public static class Keychain
{
    private const string FileName = "keychain.json";

    private static Dictionary<string, string>? s_seals;
    private static string s_path = "";
    private static bool s_isClosed;

    /// <summary>Returns null if the secret doesn't exist or can't be decrypted on this device.</summary>
    public static string? Get(string name) => Seals.TryGetValue(name, out var seal) ? DeviceKey.Open(seal, name) : null;

    public static void Set(string name, string? secret)
    {
        if (secret is null ? !Seals.Remove(name) : Get(name) == secret)
            return;
        if (secret is not null)
            Seals[name] = DeviceKey.Seal(secret, name);
        if (s_isClosed || DeviceKey.IsClosed)
            return; // don't overwrite a file that couldn't be read: it may be readable next time
        Storage.WriteAtomic(s_path, System.Text.Encoding.UTF8.GetBytes(JsonConvert.SerializeObject(Seals, Formatting.Indented)), secret: true);
    }

    /// <summary>Clears the cache. The next access reads the file again.</summary>
    internal static void Reload() => s_seals = null;

    /// <summary>Cached content of the file. Read again if the data folder has changed.</summary>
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
