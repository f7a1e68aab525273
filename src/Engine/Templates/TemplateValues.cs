using System.Collections.Concurrent;
using System.Globalization;
using System.Numerics;
using System.Reflection;

namespace Emberwatch.Engine;

/// <summary>
/// How the text of an attribute becomes a value. Any type with a static Parse(string) can be written in templates;
/// for others a converter is registered here.
/// </summary>
public static class TemplateValues
{
    private static readonly ConcurrentDictionary<Type, Func<string, object?>?> s_converters = new();

    static TemplateValues()
    {
        Add(static text => text switch
        {
            "true" or "yes" or "on" => true,
            "false" or "no" or "off" => false,
            _ => throw new FormatException("say true or false"),
        });
        Add(static text => float.Parse(text, NumberStyles.Float, CultureInfo.InvariantCulture));
        Add(static text => double.Parse(text, NumberStyles.Float, CultureInfo.InvariantCulture));
        Add(static text => int.Parse(text, NumberStyles.Integer, CultureInfo.InvariantCulture));
        Add(static text => long.Parse(text, NumberStyles.Integer, CultureInfo.InvariantCulture));
        Add(static text => Numbers(text) switch
        {
            [var both] => new Vector2(both),
            [var x, var y] => new Vector2(x, y),
            _ => throw new FormatException("give one number or two"),
        });
        Add(static text => Numbers(text) switch
        {
            [var x, var y, var z] => new Vector3(x, y, z),
            _ => throw new FormatException("give three numbers"),
        });
        Add(static text => Color.Parse(text));
        Add(static text => Numbers(text) switch
        {
            [var all] => new Borders(all, all, all, all),
            [var x, var y] => new Borders(x, y, x, y),
            [var left, var top, var right, var bottom] => new Borders(left, top, right, bottom),
            _ => throw new FormatException("give one number for all sides, two for the sides and for above and below, or left, top, right and bottom"),
        });
        Add(static text => Assets.HasSprite(text) ? Assets.FindSprite(text) : throw new FormatException("there is no such sprite"));
        Add(static text => Assets.HasSound(text) ? Assets.Sound(text) : throw new FormatException("there is no such sound"));
        Add(static text => Template.Find(text) ?? throw new FormatException("there is no such template"));
        Add(static text => text.Length == 1 ? text[0] : throw new FormatException("give one letter"));
    }

    /// <summary>The text of a key in the player's language, for attributes that begin with "@". The game sets it.</summary>
    public static Func<string, string> Translate { get; set; } = static key => key;

    /// <summary>Whether a text key exists, for the check of all templates.</summary>
    public static Func<string, bool> KnowsText { get; set; } = static _ => true;

    public static void Add<T>(Func<string, T> parse) => s_converters[typeof(T)] = text => parse(text);

    /// <summary>One number, or several with spaces between.</summary>
    public static float[] Numbers(string text) =>
        [.. text.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(static it => float.Parse(it, NumberStyles.Float, CultureInfo.InvariantCulture))];

    internal static bool Knows(Type type) => Converter(type) is not null;

    /// <summary>Throws <see cref="FormatException"/> with a reason that a designer understands.</summary>
    internal static object? Parse(Type type, string text)
    {
        try
        {
            return Converter(type)!(text);
        }
        catch (Exception error) when (error is FormatException or OverflowException or ArgumentException)
        {
            throw new FormatException($"\"{text}\" is no {type.Name}: {error.Message}");
        }
    }

    private static Func<string, object?>? Converter(Type type) => s_converters.GetOrAdd(type, static type =>
    {
        if (Nullable.GetUnderlyingType(type) is { } inner)
            return Converter(inner);
        if (type.IsEnum)
            return text => Enum.Parse(type, text.Replace(' ', ','), ignoreCase: true);
        if (type.GetMethod("Parse", BindingFlags.Static | BindingFlags.Public, [typeof(string)]) is { } parse && type.IsAssignableFrom(parse.ReturnType))
            return text => parse.Invoke(null, BindingFlags.DoNotWrapExceptions, null, [text], null);
        return null;
    });
}
