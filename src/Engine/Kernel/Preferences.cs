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

    private static readonly Lock s_writing = new();
    private static SortedDictionary<string, object>? s_values;
    private static string s_path = "";
    private static bool s_changed;
    private static volatile bool s_failed;
    private static Task s_written = Task.CompletedTask;
    private static bool s_closed;

    static Preferences()
    {
        Loop.On(Phase.End, WriteChanges);
        AppDomain.CurrentDomain.ProcessExit += static (_, _) => Flush();
    }

    private static SortedDictionary<string, object> Values => s_values ??= Read();

    /// <summary>Whether the game has started without saved settings: the file was missing, damaged or not readable.</summary>
    public static bool BeganEmpty { get; private set; }

    public static bool Has(string key) => Values.ContainsKey(key);

    public static int GetInt(string key, int absent = 0) => Values.TryGetValue(key, out var value) && value is int number ? number : absent;

    public static float GetFloat(string key, float absent = 0) => Values.TryGetValue(key, out var value) && value is float number ? number : absent;

    public static string GetText(string key, string absent = "") => Values.GetValueOrDefault(key) switch
    {
        string text => text,
        Sealed secret => DeviceKey.Open(secret.Cipher, key) ?? absent,
        _ => absent,
    };

    public static void SetInt(string key, int value) => Set(key, value);

    public static void SetFloat(string key, float value) => Set(key, value);

    public static void SetText(string key, string value) => Set(key, value);

    /// <summary>Stores a token or password encrypted. <see cref="GetText"/> decrypts it.</summary>
    public static void SetSecret(string key, string value) => Set(key, new Sealed(DeviceKey.Seal(value, key)));

    public static void Delete(string key) => s_changed |= Values.Remove(key);

    public static void DeleteAll()
    {
        Values.Clear();
        s_changed = true;
    }

    /// <summary>Blocks until all changes are written to disk.</summary>
    public static void Flush()
    {
        s_written.Wait();
        s_changed |= s_failed;
        WriteChanges();
        s_written.Wait();
    }

    /// <summary>Clears the cache, secrets included. The next access reads the files again.</summary>
    public static void Reload()
    {
        if (s_values is not null)
            Flush();
        s_values = null;
        s_failed = false;
        Keychain.Reload();
    }

    private sealed record Sealed([property: JsonProperty("sealed")] string Cipher);

    private static void Set(string key, object value)
    {
        if (Values.TryGetValue(key, out var old) && old.Equals(value))
            return;
        Values[key] = value;
        s_changed = true;
    }

    private static void WriteChanges()
    {
        if (!s_changed || s_values is null)
            return;
        s_changed = false;
        if (s_closed || DeviceKey.IsClosed)
            return; // don't overwrite a file that couldn't be read: it may be readable next time
        WriteLater(s_path, Write(s_values));
    }

    // A separate method: inside WriteChanges, the closure would be allocated in every frame, even without changes.
    private static void WriteLater(string path, string text) =>
        s_written = s_written.ContinueWith(_ =>
        {
            lock (s_writing)
                try
                {
                    Storage.WriteAtomic(path, Encoding.UTF8.GetBytes(text));
                    s_failed = false;
                }
                catch (Exception error) when (error is IOException or UnauthorizedAccessException)
                {
                    Log.Error("Preferences", $"Settings could not be saved: {error.Message}");
                    s_failed = true; // the next change or Flush tries again
                }
        }, TaskScheduler.Default);

    // The JSON number format keeps the type: an int is written as 1, a float as 1.0.
    private static string Write(SortedDictionary<string, object> values) => JsonConvert.SerializeObject(values, Formatting.Indented);

    private static SortedDictionary<string, object> Read()
    {
        s_path = Storage.PathOf(FileName);
        var values = new SortedDictionary<string, object>(StringComparer.Ordinal);
        BeganEmpty = !File.Exists(s_path);
        s_closed = false;
        if (BeganEmpty)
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
                    JTokenType.Object when value.Value<string>("sealed") is { } cipher => new Sealed(cipher),
                    var other => throw new FormatException(string.Create(CultureInfo.InvariantCulture, $"\"{key}\" is {other}")),
                };
        }
        catch (Exception error) when (error is JsonException or FormatException or OverflowException)
        {
            Log.Error("Preferences", $"{s_path} is damaged ({error.Message}); it is kept as {Storage.SetAside(s_path)}, and the defaults hold.");
            values.Clear();
            BeganEmpty = true;
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            Log.Error("Preferences", $"{s_path} can't be read ({error.Message}); the defaults hold, and nothing is written over it.");
            BeganEmpty = s_closed = true;
        }
        return values;
    }
}
