using System.Buffers.Binary;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Emberwatch.Engine;

/// <summary>Bold is for what is read, Black for titles, numbers and outlined letters.</summary>
public enum FontWeight { Bold, Black }

/// <summary>A typeface and what was learned of its letters. Measures are parts of the type size.</summary>
internal sealed class Face(int id, SKTypeface typeface)
{
    private Dictionary<int, float>? _kerning;
    private readonly Dictionary<int, Letter> _letters = [];
    private ComplexScript? _script;

    public int Id { get; } = id;

    /// <summary>One unit is an em: outlines and widths scale from here, unhinted.</summary>
    public SKFont Font { get; } = new(typeface, 1) { Subpixel = true, LinearMetrics = true, Hinting = SKFontHinting.None, Edging = SKFontEdging.Antialias };

    public ComplexScript Script => _script ??= new ComplexScript(typeface);

    /// <summary>Its glyph is 0 where the typeface lacks it.</summary>
    public Letter Letter(int character)
    {
        lock (_letters)
        {
            if (_letters.TryGetValue(character, out var known))
                return known;
            var glyph = Font.GetGlyph(character);
            Span<float> width = [0];
            Font.GetGlyphWidths([glyph], width, []);
            return _letters[character] = new Letter(this, glyph, width[0]);
        }
    }

    /// <summary>How much closer two letters stand than their widths say.</summary>
    public float Kerning(ushort left, ushort right) => (_kerning ??= ReadKerning()).GetValueOrDefault(left << 16 | right);

    /// <summary>By ourselves, for the drawing library answers on Linux only (the table's form: OpenType's "kern", version 0, format 0).</summary>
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

/// <summary>A letter as some face draws it.</summary>
internal readonly record struct Letter(Face Face, ushort Glyph, float Width);

/// <summary>
/// Finds letters: in the game's own typeface first, then in whatever font of the system has them. Several threads ask
/// during a start.
/// </summary>
public static class Fonts
{
    private static readonly Lock s_turn = new();
    private static readonly string[] s_files = ["EmberRound-Bold", "EmberRound-Black"];
    private static readonly List<Face> s_faces = [];
    private static readonly Face?[] s_own = new Face?[s_files.Length];
    private static readonly Dictionary<int, Letter>[] s_letters = [[], []];
    private static readonly Dictionary<nint, Face> s_system = [];

    private static string s_language = "en";

    /// <summary>Language code of the player, such as "ja-JP" or "zh-TW": several languages share Han letters and write them differently.</summary>
    public static string Language
    {
        get => s_language;
        set
        {
            lock (s_turn)
            {
                if (s_language == value)
                    return;
                s_language = value;
                foreach (var letters in s_letters)
                    letters.Clear();
            }
        }
    }

    /// <summary>
    /// A letter of that language for which the game's own typeface is not enough, or nothing. All of its script then comes from
    /// the font that has it, also the few words that the own typeface could write.
    /// </summary>
    public static string SystemLetter { get; set; } = "";

    /// <summary>Whether any font at hand has all these letters.</summary>
    public static bool CanWrite(string text)
    {
        foreach (var letter in text)
            if (letter > ' ' && Find(FontWeight.Bold, letter).Glyph == 0)
                return false;
        return true;
    }

    internal static Letter Find(FontWeight weight, int letter)
    {
        lock (s_turn)
        {
            var letters = s_letters[(int)weight];
            if (letters.TryGetValue(letter, out var known))
                return known;
            var own = Own(weight).Letter(letter);
            return letters[letter] = own.Glyph == 0 && letter > ' ' && FromSystem(weight, letter) is { } other ? other.Letter(letter) : own;
        }
    }

    /// <summary>
    /// One face for letters that belong together. Of some scripts the own typeface knows only a few words, so it writes
    /// what it has completely, but nothing in the player's own script; beside others its letters would stand out.
    /// </summary>
    internal static Face For(FontWeight weight, ReadOnlySpan<char> text, Func<int, bool>? which = null)
    {
        var own = Own(weight);
        foreach (var letter in text)
            if ((which is null || which(letter)) && Find(weight, IsOfPlayersScript(letter) ? SystemLetter[0] : letter).Face is var face && face != own)
                return face;
        return own;
    }

    private static bool IsOfPlayersScript(int letter) =>
        SystemLetter is [var known] && (IsHan(known) ? IsHan(letter) : letter >> 7 == known >> 7);

    /// <summary>Han letters, kana and the marks between them; in Chinese and Japanese also those that look different in Latin text.</summary>
    internal static bool IsHan(int letter) => letter is >= 0x2e80 and < 0x3130 or >= 0x3190 and < 0xa000 or >= 0xff01 and < 0xff61
        || letter is '…' or '—' or '“' or '”' or '‘' or '’' && s_language is ['z', 'h', ..] or ['j', 'a', ..];

    private static Face Own(FontWeight weight)
    {
        lock (s_turn)
            return s_own[(int)weight] ??= Keep(Read(s_files[(int)weight]) ?? SKTypeface.Default);
    }

    private static SKTypeface? Read(string name)
    {
        if (!Assets.IsMounted)
            return null;
        var typeface = Assets.Font(name) is { } file ? SKTypeface.FromData(SKData.CreateCopy(file)) : null;
        if (typeface is null)
            Assets.Report($"The typeface {name} can't be read; one of the system's takes its place.");
        return typeface;
    }

    /// <summary>macOS goes by its own language, not by the player's, unless it hears a name. Elsewhere the name is unknown and does no harm.</summary>
    private static string? Family => s_language switch { "ja-JP" => "Hiragino Sans", "zh-CN" => "PingFang SC", "zh-TW" => "PingFang TC", _ => null };

    private static Face? FromSystem(FontWeight weight, int letter)
    {
        var style = weight == FontWeight.Black ? SKFontStyleWeight.Black : SKFontStyleWeight.Bold;
        var typeface = SKFontManager.Default.MatchCharacter(Family, style, SKFontStyleWidth.Normal, SKFontStyleSlant.Upright, [Language], letter);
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
