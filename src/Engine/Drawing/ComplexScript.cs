using HarfBuzzSharp;
using SkiaSharp;

namespace Emberwatch.Engine;

/// <summary>
/// Scripts whose letters change place and form beside each other, such as Hindi and Thai. Everything else is laid out
/// letter by letter, which is many times faster.
/// </summary>
internal sealed class ComplexScript
{
    /// <summary>A letter as it is drawn; measures in type sizes.</summary>
    /// <param name="Index">Of its first character in the run.</param>
    public readonly record struct Shaped(ushort Glyph, int Index, float Width, float X, float Y);

    private readonly HarfBuzzSharp.Font _font;
    private readonly float _unit;

    public ComplexScript(SKTypeface typeface)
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

    /// <summary>A copy of its own: an array of ours may move or go while the shaper still reads it.</summary>
    private static unsafe Blob Table(SKTypeface typeface, uint tag)
    {
        if (!typeface.TryGetTableData(tag, out var table))
            return Blob.Empty;
        fixed (byte* bytes = table)
            return new Blob((nint)bytes, table.Length, MemoryMode.Duplicate);
    }

    public static bool Has(int letter) => letter is >= 0x900 and < 0xf00 or >= 0x1000 and < 0x10a0 or >= 0x1780 and < 0x1800;

    public Shaped[] Shape(ReadOnlySpan<char> run)
    {
        using var buffer = new HarfBuzzSharp.Buffer();
        buffer.AddUtf16(run);
        buffer.GuessSegmentProperties();
        _font.Shape(buffer);
        var letters = buffer.GetGlyphInfoSpan();
        var places = buffer.GetGlyphPositionSpan();
        var shaped = new Shaped[letters.Length];
        for (var i = 0; i < shaped.Length; i++)
            shaped[i] = new Shaped((ushort)letters[i].Codepoint, (int)letters[i].Cluster, places[i].XAdvance * _unit, places[i].XOffset * _unit, places[i].YOffset * _unit);
        return shaped;
    }
}
