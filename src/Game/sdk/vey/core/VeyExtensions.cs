/*
 * Collects the conversions that the platform's modules share: null-tolerant checks on sequences,
 * JSON, Base64 and Unix time. All JSON goes through one settings object, so reading and writing
 * follow the same rules, and VeyBaseResult uses it to describe results in logs.
 */
using System.Collections;
using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.Text;
using Newtonsoft.Json;

namespace Vey.Engine;

public static class VeyEnumerableExtension
{
    /// <summary>
    /// Null counts as empty. The check advances a new enumerator by one step, so a lazy sequence
    /// computes its first item.
    /// </summary>
    public static bool IsEmpty([NotNullWhen(false)] this IEnumerable? items) => items is null || !items.GetEnumerator().MoveNext();

    public static bool IsNotEmpty([NotNullWhen(true)] this IEnumerable? items) => !items.IsEmpty();

    /// <summary>
    /// Null gives an empty set, and duplicates collapse: 1, 1, 2 becomes a set of two.
    /// </summary>
    public static HashSet<T> ToSet<T>(this IEnumerable<T>? items) => [.. items ?? []];
}

public static class VeyJsonExtension
{
    // Keep dates as strings instead of converting them to DateTime.
    private static readonly JsonSerializerSettings s_serializerSettings = new() { DateParseHandling = DateParseHandling.None, Culture = CultureInfo.InvariantCulture };

    public static string ToJson(this IDictionary map) => Write(map);

    public static string ToJsonArray(this IEnumerable items) => Write(items);

    public static T FromJson<T>(this string json) => JsonConvert.DeserializeObject<T>(json, s_serializerSettings)!;

    internal static string Write(object? value) => JsonConvert.SerializeObject(value, s_serializerSettings);
}

public static class VeyBase64Extension
{
    public static string ToBase64String(this string text) => Convert.ToBase64String(Encoding.UTF8.GetBytes(text));

    public static string FromBase64String(this string base64) => Encoding.UTF8.GetString(Convert.FromBase64String(base64));
}

public static class VeyDateTimeExtension
{
    /// <summary>
    /// The cast drops fractions: 1.9 seconds after the epoch gives 1. A time of unspecified kind is
    /// treated as local.
    /// </summary>
    public static long ToUtcTotalSeconds(this DateTime time) => (long)(time.ToUniversalTime() - DateTime.UnixEpoch).TotalSeconds;

    /// <summary>
    /// Rounds to whole milliseconds, so 1.2346 becomes 1235 ms after the epoch, and returns local
    /// time.
    /// </summary>
    public static DateTime ToDateTime(this double seconds) => DateTime.UnixEpoch.AddMilliseconds(Math.Round(seconds * 1000)).ToLocalTime();
}

/// <summary>Base class of results that can be logged as JSON. Never log a result that contains a token.</summary>
public abstract class VeyBaseResult
{
    /// <summary>
    /// Writes the public properties of the actual subclass, not just those declared here.
    /// </summary>
    public override string ToString() => VeyJsonExtension.Write(this);
}
