using Newtonsoft.Json;

namespace Emberwatch.Engine;

/// <summary>
/// Encrypted storage for secrets of this device. Has its own file, so that <see cref="Preferences.DeleteAll"/> doesn't delete
/// them. Changes are written to disk immediately.
/// </summary>
public static class Keychain
{
    private const string FileName = "keychain.json";

    private static Dictionary<string, string>? s_encryptedSecrets;
    private static string s_path = "";
    private static bool s_isUnreadable;

    /// <summary>Returns null if the secret doesn't exist or can't be decrypted on this device.</summary>
    public static string? Get(string name) => EncryptedSecrets.TryGetValue(name, out var encrypted) ? DeviceKey.Decrypt(encrypted, name) : null;

    public static void Set(string name, string? secret)
    {
        if (secret is null ? !EncryptedSecrets.Remove(name) : Get(name) == secret)
            return;
        if (secret is not null)
            EncryptedSecrets[name] = DeviceKey.Encrypt(secret, name);
        if (s_isUnreadable || DeviceKey.IsUnreadable)
            return; // don't overwrite a file that couldn't be read: it may be readable next time
        Storage.WriteAtomic(s_path, System.Text.Encoding.UTF8.GetBytes(JsonConvert.SerializeObject(EncryptedSecrets, Formatting.Indented)), ownerOnly: true);
    }

    /// <summary>Clears the cache. The next access reads keychain.json again.</summary>
    internal static void Reload() => s_encryptedSecrets = null;

    /// <summary>Cached content of keychain.json. Read again if the path of the file has changed.</summary>
    private static Dictionary<string, string> EncryptedSecrets
    {
        get
        {
            var path = Storage.GetPath(FileName);
            if (s_encryptedSecrets is null || s_path != path)
                (s_path, s_encryptedSecrets) = (path, Read(path));
            return s_encryptedSecrets;
        }
    }

    private static Dictionary<string, string> Read(string path)
    {
        s_isUnreadable = false;
        try
        {
            var entries = File.Exists(path) ? JsonConvert.DeserializeObject<Dictionary<string, string?>>(File.ReadAllText(path)) ?? [] : [];
            return entries.Where(static it => it.Value is not null).ToDictionary(static it => it.Key, static it => it.Value!);
        }
        catch (JsonException error)
        {
            Log.Error("Keychain", $"{path} is damaged ({error.Message}): its secrets are lost, and the player has to sign in again.");
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error("Keychain", $"{path} can't be read ({error.Message}): the player has to sign in again. The file is not overwritten.");
            s_isUnreadable = true;
        }
        return [];
    }
}
