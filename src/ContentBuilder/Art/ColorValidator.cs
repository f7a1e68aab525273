/*
 * Finds color properties of an SVG document whose value isn't an accepted color or a reference to
 * an existing id. The constructor of Drawing turns each result into an error with a line number
 * and throws them together, so one build shows all wrong colors of a drawing.
 */
using System.Text.RegularExpressions;
using System.Xml.Linq;

namespace Emberwatch.ContentBuilder;

/// <summary>Validates the colors of a drawing. Shapes with invalid colors would be drawn in black, or not at all.</summary>
internal static partial class ColorValidator
{
    private static readonly HashSet<string> ColorProperties = ["fill", "stroke", "color", "stop-color", "flood-color", "lighting-color"];

    public static IEnumerable<(XElement Element, string Message)> FindInvalidColors(XElement root)
    {
        // Ids are collected before the check, so a shape may refer to a gradient that is defined
        // after it.
        var ids = root.DescendantsAndSelf().Attributes("id").Select(id => id.Value).ToHashSet();
        foreach (var element in root.DescendantsAndSelf())
            foreach (var (property, paint) in GetStyleProperties(element))
                if (ColorProperties.Contains(property) && !IsColor(paint) && !(UrlPattern().Match(paint) is { Success: true } it && ids.Contains(it.Groups[1].Value)))
                    yield return (element, $"{property} '{paint}' is not a color: use #rgb, #rrggbb, a color name, none, or url(#id) with an id from the same drawing.");
    }

    /// <summary>Returns the style properties of an element, whether they are attributes or part of "style".</summary>
    private static IEnumerable<(string Property, string Value)> GetStyleProperties(XElement element) => element.Attributes()
        .SelectMany(attribute => attribute.Name.LocalName == "style" ? attribute.Value.Split(';').Select(text => text.Split(':', 2)) : [[attribute.Name.ToString(), attribute.Value]])
        .Where(pair => pair.Length == 2)
        .Select(pair => (pair[0].Trim(), pair[1].Trim()));

    /// <summary>
    /// FromName also knows system colors such as "Window", which depend on the desktop, so they are
    /// excluded.
    /// </summary>
    private static bool IsColor(string text) => ColorPattern().IsMatch(text) || System.Drawing.Color.FromName(text) is { IsKnownColor: true, IsSystemColor: false };

    /// <summary>
    /// Hex colors have three or six digits; "#abcd" fails.
    /// </summary>
    [GeneratedRegex("^(none|inherit|currentColor|#([0-9a-f]{3}){1,2}|rgb\\([\\d\\s.,%]+\\))$", RegexOptions.IgnoreCase)]
    private static partial Regex ColorPattern();

    [GeneratedRegex("^url\\(#(.+)\\)$")]
    private static partial Regex UrlPattern();
}
