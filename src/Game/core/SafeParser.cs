/*
 * Turns text into typed values without failing on bad input: the type of the fallback argument
 * selects the overload, and the fallback comes back when parsing fails. A caller therefore can't
 * tell invalid text from text that equals the fallback. Small helpers for dice, weeks and random
 * picks follow.
 */
using System.Globalization;

namespace Bramwick.Core;

/// <summary>Parses text, and returns a default value if it is invalid. Currently unused.</summary>
public static class SafeParser
{
    /// <summary>
    /// Keeps results independent of the device's language: "1.5" has a decimal point everywhere.
    /// </summary>
    private static readonly CultureInfo s_culture = CultureInfo.InvariantCulture;

    public static float SafeParse(string? text, float @default) =>
        float.TryParse(text, NumberStyles.Float, s_culture, out var value) ? value : @default;

    /// <summary>
    /// Numbers outside the int range and text such as "3.0" also give the default.
    /// </summary>
    public static int SafeParse(string? text, int @default) =>
        int.TryParse(text, NumberStyles.Integer, s_culture, out var value) ? value : @default;

    public static long SafeParse(string? text, long @default) =>
        long.TryParse(text, NumberStyles.Integer, s_culture, out var value) ? value : @default;

    public static bool SafeParse(string? text, bool @default) => bool.TryParse(text, out var value) ? value : @default;

    public static BigNumber SafeParse(string? text, BigNumber @default)
    {
        // An overflow while parsing counts as invalid text too.
        try
        {
            return !string.IsNullOrEmpty(text) && BigNumber.TryParse(text, out var value) ? value : @default;
        }
        catch (OverflowException)
        {
            return @default;
        }
    }

    /// <summary>Returns cost x 10^digit. An invalid part counts as 0.</summary>
    public static BigNumber SafeParse(string? cost, string? digit) => new(SafeParse(cost, 0L), SafeParse(digit, 0L));

    /// <summary>
    /// The month comes before the day. Text with a UTC offset is converted to local time.
    /// </summary>
    public static DateTime SafeParse(string? text, DateTime @default) =>
        DateTime.TryParse(text, s_culture, out var value) ? value : @default;

    /// <summary>Parses an enum member's name, ignoring case, or its number.</summary>
    public static T SafeParse<T>(string? text, T @default = default) where T : struct, Enum =>
        Enum.TryParse<T>(text, ignoreCase: true, out var value) ? value : @default;

    /// <summary>Splits at "," and "&amp;". Keeps empty entries.</summary>
    public static List<string> SafeParseList(string? text) => string.IsNullOrEmpty(text) ? [] : [.. text.Split(',', '&')];

    /// <summary>
    /// Invalid or empty entries become the default instead of being dropped, so positions match the
    /// text.
    /// </summary>
    public static List<T> SafeParseList<T>(string? text, T @default) where T : struct, Enum =>
        SafeParseList(text).ConvertAll(part => SafeParse(part, @default));

    /// <summary>The highest possible roll of a dice notation: 18 for "3d6".</summary>
    public static int DicePower(string? text) =>
        text?.Split('d', 'D') is [var count, var sides, ..] && int.TryParse(count, s_culture, out var c) && int.TryParse(sides, s_culture, out var s) ? c * s : 0;

    /// <summary>
    /// Adding 7 keeps the remainder from going negative: for a Sunday (0) and weeks from Monday
    /// (1), it goes back 6 days.
    /// </summary>
    public static DateTime StartOfWeek(this DateTime dt, DayOfWeek startOfWeek) =>
        dt.AddDays(-((7 + (dt.DayOfWeek - startOfWeek)) % 7)).Date;

    /// <summary>
    /// Throws if there are no values, because Next(0) returns 0 and no element has that index.
    /// </summary>
    public static T Get<T>(this Random random, IEnumerable<T> values)
    {
        // Copies only sequences without an index, so that they are enumerated once.
        var list = values as IReadOnlyList<T> ?? [.. values];
        return list[random.Next(list.Count)];
    }
}
