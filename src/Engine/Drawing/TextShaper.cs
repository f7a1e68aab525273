using HarfBuzzSharp;
using SkiaSharp;

namespace Emberwatch.Engine;

/// <summary>
/// Text shaping (HarfBuzz) for scripts whose letters change their form and position next to each other, such as Hindi, Thai
/// and Arabic. All other text is laid out letter by letter, which is many times faster.
/// </summary>
internal sealed class TextShaper
{
    /// <summary>A glyph and its position. All measures are in em.</summary>
    /// <param name="Index">Index of the glyph's first character in the run.</param>
    public readonly record struct ShapedGlyph(ushort Id, int Index, float Width, float X, float Y);

    private readonly HarfBuzzSharp.Font _font;
    private readonly float _unit;

    public TextShaper(SKTypeface typeface)
    {
        var face = new HarfBuzzSharp.Face((_, tag) => Table(typeface, tag))
        {
            UnitsPerEm = typeface.UnitsPerEm,
        };
        _font = new HarfBuzzSharp.Font(face);
        _font.SetScale(typeface.UnitsPerEm, typeface.UnitsPerEm);
        _font.SetFunctionsOpenType();
        _unit = 1f / typeface.UnitsPerEm;
    }

    /// <summary>
    /// Returns a font table in native memory: the garbage collector could move an array while HarfBuzz reads it.
    /// </summary>
    private static unsafe Blob Table(SKTypeface typeface, uint tag)
    {
        if (!typeface.TryGetTableData(tag, out var table))
            return Blob.Empty;
        fixed (byte* bytes = table)
            return new Blob((nint)bytes, table.Length, MemoryMode.Duplicate);
    }

    public static bool NeedsShaping(int letter) => letter is >= 0x900 and < 0xf00 or >= 0x1000 and < 0x10a0 or >= 0x1780 and < 0x1800 || IsRightToLeft(letter);

    /// <summary>Whether a letter is written from right to left: Arabic and Hebrew letters, but not Arabic digits.</summary>
    public static bool IsRightToLeft(int letter) =>
        letter is >= 0x590 and < 0x900 and not (>= 0x660 and < 0x66d or >= 0x6f0 and < 0x6fa) or >= 0xfb1d and < 0xfe00 or >= 0xfe70 and < 0xfeff;

    /// <summary>
    /// Whether a letter can be shaped together with the first letter of a run. Zero-width joiners and non-joiners always can.
    /// </summary>
    public static bool BelongsToRun(int firstOfRun, int letter) => NeedsShaping(letter) && IsRightToLeft(letter) == IsRightToLeft(firstOfRun) || letter is 0x200c or 0x200d;

    /// <returns>The glyphs in logical order, like the characters in the string.</returns>
    public ShapedGlyph[] Shape(ReadOnlySpan<char> run)
    {
        using var buffer = new HarfBuzzSharp.Buffer();
        buffer.AddUtf16(run);
        buffer.GuessSegmentProperties();
        var isRightToLeft = IsRightToLeft(run[0]);
        if (isRightToLeft)
            buffer.Direction = Direction.RightToLeft; // HarfBuzz guesses the wrong direction if the run is a single combining mark
        _font.Shape(buffer);
        var glyphs = buffer.GetGlyphInfoSpan();
        var positions = buffer.GetGlyphPositionSpan();
        var shaped = new ShapedGlyph[glyphs.Length];
        for (var i = 0; i < shaped.Length; i++)
            shaped[i] = new ShapedGlyph((ushort)glyphs[i].Codepoint, (int)glyphs[i].Cluster, positions[i].XAdvance * _unit, positions[i].XOffset * _unit, positions[i].YOffset * _unit);
        if (isRightToLeft)
            Array.Reverse(shaped);
        return shaped;
    }
}
