using System.Globalization;
using System.IO.Enumeration;

namespace Emberwatch.ContentBuilder;

/// <summary>
/// Rules from art/pages.txt: on which atlas pages a drawing is packed, and at which
/// resolution. Sprites that are drawn together share a page, to save draw calls.
/// </summary>
internal sealed class AtlasPageRules
{
    private readonly List<(string Pattern, string Pages, float Scale)> _rules = [];

    public AtlasPageRules(string file)
    {
        var lines = File.ReadAllLines(file);
        for (var i = 0; i < lines.Length; i++)
        {
            var words = lines[i].Split('#')[0].Split(' ', StringSplitOptions.RemoveEmptyEntries);
            if (words.Length == 0)
                continue;
            if (words is [var pattern, "-"])
                _rules.Add((pattern, "-", 0));
            else if (words is [_, _, var size] && float.TryParse(size, CultureInfo.InvariantCulture, out var scale))
                _rules.Add((words[0], words[1], scale));
            else
                throw new ContentException(file, i + 1, "expected a pattern, a page name and the pixels per unit, or a pattern and '-' to exclude drawings.");
        }
    }

    /// <summary>Returns the pages and scale from the last rule that matches; null if the drawing is excluded.</summary>
    /// <param name="name">"atlas/drawing" or "atlas/drawing/part".</param>
    public (string Pages, float Scale)? Find(string name)
    {
        var parts = name.Count(letter => letter == '/');
        var (_, pages, scale) = _rules.FindLast(rule => rule.Pattern.Count(letter => letter == '/') == parts && FileSystemName.MatchesSimpleExpression(rule.Pattern, name, ignoreCase: false));
        return pages is null or "-" ? null : (pages.Replace("*", name.Split('/')[1]), scale);
    }
}
