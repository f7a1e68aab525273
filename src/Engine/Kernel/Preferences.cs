using System.Globalization;
using System.Text;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;

namespace Emberwatch.Engine;

/// <summary>
/// Persistent settings, stored as key-value pairs. Changes are saved automatically at the end of the frame, on a background
/// thread; <see cref="Flush"/> waits until they are on disk.
/// </summary>
public static class Preferences
{
    private const string FileName = "preferences.json";

    private static readonly Lock s_writeLock = new();
    private static SortedDictionary<string, object>? s_values;
    private static string s_path = "";
    private static bool s_hasChanges;
    private static volatile bool s_hasWriteFailed;
    private static Task s_writeTask = Task.CompletedTask;
    private static bool s_isUnreadable;

    static Preferences()
    {
        GameLoop.AddCallback(FramePhase.End, WriteChanges);
        AppDomain.CurrentDomain.ProcessExit += static (_, _) => Flush();
    }

    private static SortedDictionary<string, object> Values => s_values ??= Read();

    /// <summary>Whether the game has started without saved settings: the file was missing, damaged or not readable.</summary>
    public static bool WasEmptyAtStart { get; private set; }

    public static bool Has(string key) => Values.ContainsKey(key);

    public static int GetInt(string key, int defaultValue = 0) => Values.TryGetValue(key, out var value) && value is int number ? number : defaultValue;

    public static float GetFloat(string key, float defaultValue = 0) => Values.TryGetValue(key, out var value) && value is float number ? number : defaultValue;

    public static string GetText(string key, string defaultValue = "") => Values.GetValueOrDefault(key) switch
    {
        string text => text,
        EncryptedText secret => DeviceKey.Decrypt(secret.Ciphertext, key) ?? defaultValue,
        _ => defaultValue,
    };

    public static void SetInt(string key, int value) => Set(key, value);

    public static void SetFloat(string key, float value) => Set(key, value);

    public static void SetText(string key, string value) => Set(key, value);

    /// <summary>Stores a token or password encrypted. <see cref="GetText"/> decrypts it.</summary>
    public static void SetSecret(string key, string value) => Set(key, new EncryptedText(DeviceKey.Encrypt(value, key)));

    public static void Delete(string key) => s_hasChanges |= Values.Remove(key);

    public static void DeleteAll()
    {
        Values.Clear();
        s_hasChanges = true;
    }

    /// <summary>Blocks until all changes are written to disk.</summary>
    public static void Flush()
    {
        s_writeTask.Wait();
        s_hasChanges |= s_hasWriteFailed;
        WriteChanges();
        s_writeTask.Wait();
    }

    /// <summary>Clears the cache, secrets included. The next access reads the files again.</summary>
    public static void Reload()
    {
        if (s_values is not null)
            Flush();
        s_values = null;
        s_hasWriteFailed = false;
        Keychain.Reload();
    }

    private sealed record EncryptedText([property: JsonProperty("sealed")] string Ciphertext);

    private static void Set(string key, object value)
    {
        if (Values.TryGetValue(key, out var old) && old.Equals(value))
            return;
        Values[key] = value;
        s_hasChanges = true;
    }

    private static void WriteChanges()
    {
        if (!s_hasChanges || s_values is null)
            return;
        s_hasChanges = false;
        if (s_isUnreadable || DeviceKey.IsUnreadable)
            return; // don't overwrite a file that couldn't be read: it may be readable next time
        WriteLater(s_path, Serialize(s_values));
    }

    // A separate method: inside WriteChanges, the closure would be allocated in every frame, even without changes.
    private static void WriteLater(string path, string text) =>
        s_writeTask = s_writeTask.ContinueWith(_ =>
        {
            lock (s_writeLock)
                try
                {
                    Storage.WriteAtomic(path, Encoding.UTF8.GetBytes(text));
                    s_hasWriteFailed = false;
                }
                catch (Exception error) when (error is IOException or UnauthorizedAccessException)
                {
                    Log.Error("Preferences", $"Settings could not be saved: {error.Message}");
                    s_hasWriteFailed = true; // the next change or Flush retries the write
                }
        }, TaskScheduler.Default);

    // Writes an int as 1 and a float as 1.0, so that Read can tell the two types apart.
    private static string Serialize(SortedDictionary<string, object> values) => JsonConvert.SerializeObject(values, Formatting.Indented);

    private static SortedDictionary<string, object> Read()
    {
        s_path = Storage.GetPath(FileName);
        var values = new SortedDictionary<string, object>(StringComparer.Ordinal);
        WasEmptyAtStart = !File.Exists(s_path);
        s_isUnreadable = false;
        if (WasEmptyAtStart)
            return values;
        try
        {
            using var reader = new JsonTextReader(new StringReader(File.ReadAllText(s_path))) { DateParseHandling = DateParseHandling.None };
            foreach (var (key, value) in JObject.Load(reader))
                values[key] = value!.Type switch
                {
                    JTokenType.Integer => value.Value<int>(),
                    JTokenType.Float => value.Value<float>(),
                    JTokenType.String => value.Value<string>()!,
                    JTokenType.Object when value.Value<string>("sealed") is { } ciphertext => new EncryptedText(ciphertext),
                    var other => throw new FormatException(string.Create(CultureInfo.InvariantCulture, $"\"{key}\" has the unsupported type {other}")),
                };
        }
        catch (Exception error) when (error is JsonException or FormatException or OverflowException)
        {
            Log.Error("Preferences", $"{s_path} is damaged ({error.Message}): renamed it to {Storage.RenameDamagedFile(s_path)}, using defaults.");
            values.Clear();
            WasEmptyAtStart = true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error("Preferences", $"{s_path} can't be read ({error.Message}): using defaults. The file is not overwritten.");
            WasEmptyAtStart = s_isUnreadable = true;
        }
        return values;
    }
}
