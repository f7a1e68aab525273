using System.Runtime.InteropServices;
using SkiaSharp;

namespace Emberwatch.Engine;

/// <summary>Bold is for what is read, Black for titles, numbers and outlined letters.</summary>
public enum FontWeight { Bold, Black }

/// <summary>A typeface and what was learned of its letters. Measures are parts of the type size.</summary>
internal sealed class Face(int id, SKTypeface typeface)
{
    private readonly Dictionary<int, float> _kerning = [];
    private ComplexScript? _script;

    public int Id { get; } = id;

    /// <summary>One unit is an em: outlines and widths scale from here, unhinted.</summary>
    public SKFont Font { get; } = new(typeface, 1) { Subpixel = true, LinearMetrics = true, Hinting = SKFontHinting.None, Edging = SKFontEdging.Antialias };

    public ComplexScript Script => _script ??= new ComplexScript(typeface);

    public ushort Glyph(int letter) => Font.GetGlyph(letter);

    public float Width(ushort glyph)
    {
        Span<float> width = [0];
        Font.GetGlyphWidths([glyph], width, []);
        return width[0];
    }

    /// <summary>How much closer two letters stand than their widths say.</summary>
    public float Kerning(ushort left, ushort right)
    {
        var pair = left << 16 | right;
        ref var known = ref CollectionsMarshal.GetValueRefOrAddDefault(_kerning, pair, out var exists);
        if (exists)
            return known;
        Span<int> units = [0];
        typeface.GetKerningPairAdjustments([left, right], units);
        return known = units[0] / (float)typeface.UnitsPerEm;
    }
}

/// <summary>A letter as some face draws it.</summary>
internal readonly record struct Letter(Face Face, ushort Glyph, float Width);

/// <summary>Finds letters: in the game's own typeface first, then in whatever font of the system has them.</summary>
public static class Fonts
{
    private static readonly string[] s_files = ["EmberRound-Bold", "EmberRound-Black"];
    private static readonly List<Face> s_faces = [];
    private static readonly Face?[] s_own = new Face?[s_files.Length];
    private static readonly Dictionary<int, Letter>[] s_letters = [[], []];
    private static readonly Dictionary<nint, Face> s_system = [];

    /// <summary>Language code of the player: several scripts share Han letters and write them differently.</summary>
    public static string Language { get; set; } = "en";

    internal static Letter Find(FontWeight weight, int letter)
    {
        ref var found = ref CollectionsMarshal.GetValueRefOrAddDefault(s_letters[(int)weight], letter, out var known);
        if (known)
            return found;
        var face = Own(weight);
        var glyph = face.Glyph(letter);
        if (glyph == 0 && letter > ' ' && FromSystem(weight, letter) is { } other)
            (face, glyph) = (other, other.Glyph(letter));
        return found = new Letter(face, glyph, face.Width(glyph));
    }

    private static Face Own(FontWeight weight)
    {
        if (s_own[(int)weight] is { } face)
            return face;
        var typeface = Assets.IsMounted && Assets.Font(s_files[(int)weight]) is { } file ? SKTypeface.FromData(SKData.CreateCopy(file)) : null;
        if (typeface is null && Assets.IsMounted)
            Assets.Report($"The typeface {s_files[(int)weight]} can't be read; one of the system's takes its place.");
        return s_own[(int)weight] = Keep(typeface ?? SKTypeface.Default);
    }

    private static Face? FromSystem(FontWeight weight, int letter)
    {
        var style = weight == FontWeight.Black ? SKFontStyleWeight.Black : SKFontStyleWeight.Bold;
        var typeface = SKFontManager.Default.MatchCharacter(null, style, SKFontStyleWidth.Normal, SKFontStyleSlant.Upright, [Language], letter);
        if (typeface is null)
            return null;
        ref var face = ref CollectionsMarshal.GetValueRefOrAddDefault(s_system, typeface.Handle, out _);
        return face ??= Keep(typeface);
    }

    private static Face Keep(SKTypeface typeface)
    {
        var face = new Face(s_faces.Count, typeface);
        s_faces.Add(face);
        return face;
    }
}
