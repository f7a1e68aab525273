using System.Buffers.Binary;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Emberwatch.Engine;

/// <summary>Bold is used for longer texts, Black for titles, numbers and outlined text.</summary>
public enum FontWeight { Bold, Black }

/// <summary>A typeface with a cache of its glyphs. All measures are in em.</summary>
internal sealed class FontFace(int id, SKTypeface typeface)
{
    private Dictionary<int, float>? _kerning;
    private readonly Dictionary<int, Glyph> _glyphs = [];
    private TextShaper? _shaper;

    public int Id { get; } = id;

    /// <summary>The typeface at font size 1, so that widths and outlines are in em.</summary>
    public SKFont Font { get; } = new(typeface, 1) { Subpixel = true, LinearMetrics = true, Hinting = SKFontHinting.None, Edging = SKFontEdging.Antialias };

    public TextShaper Shaper => _shaper ??= new TextShaper(typeface);

    /// <summary>Returns the glyph of a character, or glyph 0 if the typeface doesn't contain it.</summary>
    public Glyph GetGlyph(int character)
    {
        lock (_glyphs)
        {
            if (_glyphs.TryGetValue(character, out var known))
                return known;
            var glyphId = Font.GetGlyph(character);
            Span<float> width = [0];
            Font.GetGlyphWidths([glyphId], width, []);
            return _glyphs[character] = new Glyph(this, glyphId, width[0]);
        }
    }

    /// <summary>Correction of the distance between two letters, usually negative.</summary>
    public float GetKerning(ushort left, ushort right) => (_kerning ??= ReadKerning()).GetValueOrDefault(left << 16 | right);

    /// <summary>Reads the font's "kern" table (OpenType, version 0, format 0). Skia returns kerning on Linux only.</summary>
    private Dictionary<int, float> ReadKerning()
    {
        const uint name = 0x6b65726e;
        const int header = 18, pairSize = 6, horizontalPairs = 1;
        var pairs = new Dictionary<int, float>();
        if (!typeface.TryGetTableData(name, out var table) || table.Length < header
            || BinaryPrimitives.ReadUInt16BigEndian(table) != 0 || BinaryPrimitives.ReadUInt16BigEndian(table.AsSpan(8)) != horizontalPairs)
            return pairs;
        var end = Math.Min(table.Length - pairSize, header + (BinaryPrimitives.ReadUInt16BigEndian(table.AsSpan(10)) - 1) * pairSize);
        for (var at = header; at <= end; at += pairSize)
            pairs[BinaryPrimitives.ReadInt32BigEndian(table.AsSpan(at))] = BinaryPrimitives.ReadInt16BigEndian(table.AsSpan(at + 4)) / (float)typeface.UnitsPerEm;
        return pairs;
    }
}

/// <summary>A glyph of a certain typeface. The width is in em.</summary>
internal readonly record struct Glyph(FontFace Face, ushort Id, float Width);

/// <summary>
/// Finds the glyph of a character: in the game's own typeface or, as a fallback, in the system fonts. Thread-safe, because
/// several threads lay out text during start-up.
/// </summary>
public static class Fonts
{
    private static readonly Lock s_lock = new();
    private static readonly string[] s_fileNames = ["EmberRound-Bold", "EmberRound-Black"];
    private static readonly List<FontFace> s_faces = [];
    private static readonly FontFace?[] s_gameFaces = new FontFace?[s_fileNames.Length];
    private static readonly Dictionary<int, Glyph>[] s_glyphs = [[], []];
    private static readonly Dictionary<nint, FontFace> s_systemFaces = [];

    private static string s_language = "en";

    /// <summary>The player's language, such as "ja-JP" or "zh-TW". Selects the regional form of Han characters.</summary>
    public static string Language
    {
        get => s_language;
        set
        {
            lock (s_lock)
            {
                if (s_language == value)
                    return;
                s_language = value;
                foreach (var glyphs in s_glyphs)
                    glyphs.Clear();
            }
        }
    }

    /// <summary>
    /// A letter of the current language that the game's own typeface lacks; empty if it has all of them. Text in the script of
    /// this letter uses only a system font, so that the letters of a text match.
    /// </summary>
    public static string UnsupportedLetter { get; set; } = "";

    /// <summary>Whether the available fonts contain all letters of a text.</summary>
    public static bool CanDisplay(string text)
    {
        foreach (var letter in text)
            if (letter > ' ' && FindGlyph(FontWeight.Bold, letter).Id == 0)
                return false;
        return true;
    }

    internal static Glyph FindGlyph(FontWeight weight, int letter)
    {
        lock (s_lock)
        {
            var glyphs = s_glyphs[(int)weight];
            if (glyphs.TryGetValue(letter, out var known))
                return known;
            var gameGlyph = GetGameFace(weight).GetGlyph(letter);
            return glyphs[letter] = gameGlyph.Id == 0 && letter > ' ' && FindSystemFace(weight, letter) is { } other ? other.GetGlyph(letter) : gameGlyph;
        }
    }

    /// <summary>
    /// Selects a single typeface for a whole text: the game's own or, if it lacks a letter of the text, a system font. See also
    /// <see cref="UnsupportedLetter"/>.
    /// </summary>
    internal static FontFace SelectFace(FontWeight weight, ReadOnlySpan<char> text, Func<int, bool>? filter = null)
    {
        var gameFace = GetGameFace(weight);
        foreach (var letter in text)
            if ((filter is null || filter(letter)) && FindGlyph(weight, IsInUnsupportedScript(letter) ? UnsupportedLetter[0] : letter).Face is var face && face != gameFace)
                return face;
        return gameFace;
    }

    private static bool IsInUnsupportedScript(int letter) =>
        UnsupportedLetter is [var known] && (IsHan(known) ? IsHan(letter) : letter >> 7 == known >> 7);

    /// <summary>
    /// Han characters, kana and their punctuation. If the player's language is Chinese or Japanese, this includes dashes, quotes
    /// and ellipses.
    /// </summary>
    internal static bool IsHan(int letter) => letter is >= 0x2e80 and < 0x3130 or >= 0x3190 and < 0xa000 or >= 0xff01 and < 0xff61
        || letter is '…' or '—' or '“' or '”' or '‘' or '’' && s_language is ['z', 'h', ..] or ['j', 'a', ..];

    private static FontFace GetGameFace(FontWeight weight)
    {
        lock (s_lock)
            return s_gameFaces[(int)weight] ??= AddFace(LoadTypeface(s_fileNames[(int)weight]) ?? SKTypeface.Default);
    }

    private static SKTypeface? LoadTypeface(string name)
    {
        if (!Assets.IsMounted)
            return null;
        var typeface = Assets.ReadFont(name) is { } file ? SKTypeface.FromData(SKData.CreateCopy(file)) : null;
        if (typeface is null)
            Assets.WarnOnce($"The font {name} can't be read: using a system font.");
        return typeface;
    }

    /// <summary>Preferred system font family. Needed on macOS, which otherwise ignores the player's language.</summary>
    private static string? SystemFontFamily => s_language switch { "ja-JP" => "Hiragino Sans", "zh-CN" => "PingFang SC", "zh-TW" => "PingFang TC", _ => null };

    private static FontFace? FindSystemFace(FontWeight weight, int letter)
    {
        var style = weight == FontWeight.Black ? SKFontStyleWeight.Black : SKFontStyleWeight.Bold;
        var typeface = SKFontManager.Default.MatchCharacter(SystemFontFamily, style, SKFontStyleWidth.Normal, SKFontStyleSlant.Upright, [Language], letter);
        if (typeface is null)
            return null;
        ref var face = ref CollectionsMarshal.GetValueRefOrAddDefault(s_systemFaces, typeface.Handle, out _);
        return face ??= AddFace(typeface);
    }

    private static FontFace AddFace(SKTypeface typeface)
    {
        var face = new FontFace(s_faces.Count, typeface);
        s_faces.Add(face);
        return face;
    }
}
