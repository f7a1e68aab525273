/*
 * Converts attribute text through one table that maps each target type to a converter function.
 * The static constructor registers the basic types, and GetConverter derives further converters on
 * first request, for nullable types, enums and types with their own Parse method, and stores them
 * in the same table. CanParse tells whether a type has a converter, which Parse takes for granted.
 * Parse turns the expected failures of a converter into one FormatException that quotes the text.
 */
using System.Collections.Concurrent;
using System.Globalization;
using System.Numerics;
using System.Reflection;

namespace Emberwatch.Engine;

/// <summary>
/// Converts template attributes from text to values. Supports all types with a static <c>Parse(string)</c> method, and those for
/// which <see cref="Add{T}"/> has registered a converter.
/// </summary>
public static class TemplateValues
{
    /// <summary>
    /// A null entry records that the type has no converter, so the reflection lookup isn't
    /// repeated.
    /// </summary>
    private static readonly ConcurrentDictionary<Type, Func<string, object?>?> s_converters = new();

    static TemplateValues()
    {
        Add(static text => text switch
        {
            "true" or "yes" or "on" => true,
            "false" or "no" or "off" => false,
            _ => throw new FormatException("expected true or false"),
        });
        // The invariant culture makes "1.5" mean the same on every system. "1,5" is rejected,
        // because NumberStyles.Float allows no thousands separators.
        Add(static text => float.Parse(text, NumberStyles.Float, CultureInfo.InvariantCulture));
        Add(static text => double.Parse(text, NumberStyles.Float, CultureInfo.InvariantCulture));
        Add(static text => int.Parse(text, NumberStyles.Integer, CultureInfo.InvariantCulture));
        Add(static text => long.Parse(text, NumberStyles.Integer, CultureInfo.InvariantCulture));
        // "2" gives (2, 2) and "2 3" gives (2, 3). Empty text yields no numbers and ends in the
        // exception.
        Add(static text => ParseNumbers(text) switch
        {
            [var both] => new Vector2(both),
            [var x, var y] => new Vector2(x, y),
            _ => throw new FormatException("expected one or two numbers"),
        });
        Add(static text => ParseNumbers(text) switch
        {
            [var x, var y, var z] => new Vector3(x, y, z),
            _ => throw new FormatException("expected three numbers"),
        });
        Add(static text => Color.Parse(text));
        // "4 8" gives left 4, top 8, right 4, bottom 8. Three numbers are an error.
        Add(static text => ParseNumbers(text) switch
        {
            [var all] => new Borders(all, all, all, all),
            [var x, var y] => new Borders(x, y, x, y),
            [var left, var top, var right, var bottom] => new Borders(left, top, right, bottom),
            _ => throw new FormatException("expected one number for all sides, two (horizontal, vertical) or four (left, top, right, bottom)"),
        });
        Add(static text => Assets.HasSprite(text) ? Assets.FindSprite(text) : throw new FormatException("there is no such sprite"));
        Add(static text => Assets.HasSound(text) ? Assets.GetSound(text) : throw new FormatException("there is no such sound"));
        Add(static text => Template.Find(text) ?? throw new FormatException("there is no such template"));
        // Length counts UTF-16 units, so a symbol stored as a surrogate pair, such as an emoji, is
        // rejected.
        Add(static text => text.Length == 1 ? text[0] : throw new FormatException("expected one character"));
    }

    /// <summary>Returns the localized text for a key. Used for attributes that begin with "@". Set by the game.</summary>
    public static Func<string, string> Translate { get; set; } = static key => key;

    /// <summary>Whether a localization key exists. Used to validate templates.</summary>
    public static Func<string, bool> HasTranslation { get; set; } = static _ => true;

    /// <summary>
    /// Replaces an existing entry for T, even a stored null. A nullable form of T that was already
    /// looked up keeps the old converter, so register before first use.
    /// </summary>
    public static void Add<T>(Func<string, T> parse) => s_converters[typeof(T)] = text => parse(text);

    /// <summary>Parses one or more numbers, separated by spaces.</summary>
    public static float[] ParseNumbers(string text) =>
        [.. text.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(static it => float.Parse(it, NumberStyles.Float, CultureInfo.InvariantCulture))];

    internal static bool CanParse(Type type) => GetConverter(type) is not null;

    /// <summary>
    /// Converts an attribute's text to a value. The <see cref="FormatException"/> for invalid text explains the error to
    /// template authors.
    /// </summary>
    internal static object? Parse(Type type, string text)
    {
        try
        {
            // Requires a type for which CanParse is true: a missing converter would cause a
            // NullReferenceException, which the filter below doesn't catch.
            return GetConverter(type)!(text);
        }
        catch (Exception error) when (error is FormatException or OverflowException or ArgumentException)
        {
            // For example, "maybe" for a bool gives: "maybe" is not a valid Boolean: expected true
            // or false.
            throw new FormatException($"\"{text}\" is not a valid {type.Name}: {error.Message}");
        }
    }

    private static Func<string, object?>? GetConverter(Type type) => s_converters.GetOrAdd(type, static type =>
    {
        // Looking up the inner type re-enters the dictionary. This works because
        // ConcurrentDictionary runs the factory outside its locks.
        if (Nullable.GetUnderlyingType(type) is { } inner)
            return GetConverter(inner);
        // Enum.Parse combines names separated by commas, so replacing spaces lets "Left Top" set
        // both flags. An unknown name throws an ArgumentException, which Parse handles.
        if (type.IsEnum)
            return text => Enum.Parse(type, text.Replace(' ', ','), ignoreCase: true);
        // DoNotWrapExceptions lets a FormatException from the method arrive as it is. Wrapped in a
        // TargetInvocationException, it would slip past the filter in Parse.
        if (type.GetMethod("Parse", BindingFlags.Static | BindingFlags.Public, [typeof(string)]) is { } parse && type.IsAssignableFrom(parse.ReturnType))
            return text => parse.Invoke(null, BindingFlags.DoNotWrapExceptions, null, [text], null);
        return null;
    });
}
