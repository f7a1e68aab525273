using System.Globalization;
using System.Text.Json;

namespace Emberwatch.ContentBuilder;

/// <summary>One element of a page as a browser laid it out: place and size in pixels, from the upper left of the one around it.</summary>
internal sealed class MeasuredBox(JsonElement json)
{
    public string[] Classes { get; } = Text(json, "class").Split(' ', StringSplitOptions.RemoveEmptyEntries);
    public float X => Number("x");
    public float Y => Number("y");
    public float Width => Number("w");
    public float Height => Number("h");
    public float Turn => Number("turn");
    public float Scale => json.TryGetProperty("scale", out var it) ? it.GetSingle() : 1;
    public float Alpha => json.TryGetProperty("alpha", out var it) ? it.GetSingle() : 1;
    public bool Flipped => json.TryGetProperty("flip", out _);
    public bool Clips => json.TryGetProperty("clip", out _);
    public string Id => Text(json, "id");
    public string Words => Text(json, "text");
    public string Align => Text(json, "align");
    public float FontSize => Number("size");
    public float LineHeight => Number("line");
    public int Weight => json.TryGetProperty("weight", out var it) ? it.GetInt32() : 0;
    public bool Outlined => json.TryGetProperty("outline", out _);
    public string Colour => Text(json, "colour");

    /// <summary>"row 16 center center wrap": direction, gap, how children share the line, and place across it.</summary>
    public string[] Flow => Text(json, "flow").Split(' ', StringSplitOptions.RemoveEmptyEntries);

    /// <summary>The drawing as "atlas.name"; empty for pictures of whole screens that lie behind.</summary>
    public string Sprite => Name(Text(json, "sprite"));

    public string Slice => json.TryGetProperty("slice", out var it) ? Name(Text(it, "sprite")) : "";

    /// <summary>Width of the first corner, in pixels.</summary>
    public float SliceWidth => json.TryGetProperty("slice", out var it)
        ? float.Parse(Text(it, "width").Split("px")[0], CultureInfo.InvariantCulture) : 0;

    public IEnumerable<MeasuredBox> Children =>
        json.TryGetProperty("children", out var all) ? all.EnumerateArray().Select(static it => new MeasuredBox(it)) : [];

    public bool Is(string name) => Array.IndexOf(Classes, name) >= 0;

    /// <summary>The first of these names that it has, or nothing.</summary>
    public string Any(params ReadOnlySpan<string> names)
    {
        foreach (var name in names)
            if (Is(name))
                return name;
        return "";
    }

    private float Number(string name) => json.TryGetProperty(name, out var it) ? it.GetSingle() : 0;

    private static string Text(JsonElement json, string name) => json.TryGetProperty(name, out var it) ? it.GetString() ?? "" : "";

    private static string Name(string path) => path switch
    {
        "" => "",
        _ when path.StartsWith("screens/img/", StringComparison.Ordinal) => "UI." + path["screens/img/".Length..],
        _ when path.StartsWith("screens/", StringComparison.Ordinal) => "",
        _ => path.Replace('/', '.'),
    };
}
