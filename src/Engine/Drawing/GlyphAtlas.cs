using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Emberwatch.Engine;

/// <summary>A page that grows while the game runs. White letters, the colours multiplied by the opacity.</summary>
public sealed class GlyphPage
{
    public const int Size = 1024;

    public byte[] Pixels { get; } = new byte[Size * Size * 4];

    /// <summary>Rows that changed since the last upload, top first; empty when <see cref="DirtyTo"/> is not larger.</summary>
    public int DirtyFrom { get; internal set; } = Size;
    public int DirtyTo { get; internal set; }

    /// <summary>The rows above are with the graphics card now.</summary>
    public void Uploaded() => (DirtyFrom, DirtyTo) = (Size, 0);
}

/// <summary>
/// Letters as small pictures, painted once for each size, outline and quarter of a pixel. When all pages are full they
/// are emptied between two frames and fill up again with what is in use.
/// </summary>
public static class GlyphAtlas
{
    /// <summary>Page numbers in a <see cref="Batch"/> from here on are pages of letters.</summary>
    public const int FirstId = 1 << 16;

    private const int MostPages = 12;
    private const int Gap = 1;

    /// <summary>Larger letters are stretched.</summary>
    internal const float LargestSize = 200;

    internal readonly record struct Shape(ushort Face, ushort Glyph, ushort Size, byte Ink, byte Shift);

    /// <summary>Where a letter lies on its page, and where its lower left corner is, seen from the pen.</summary>
    internal readonly record struct Picture(int Page, Vector2 Corner, Vector2 Size, float Left, float Top, float Right, float Bottom);

    private static readonly Dictionary<Shape, Picture> s_pictures = [];
    private static readonly List<GlyphPage> s_pages = [];
    private static readonly List<(float Outline, float Lip)> s_inks = [default];
    private static readonly SKPaint s_fill = new() { IsAntialias = true, Color = SKColors.White };
    private static readonly SKPaint s_stroke = new()
    {
        IsAntialias = true,
        Color = SKColors.White,
        Style = SKPaintStyle.StrokeAndFill,
        StrokeJoin = SKStrokeJoin.Round,
        StrokeCap = SKStrokeCap.Round,
    };
    private static int s_x, s_y, s_row;
    private static bool s_full;

    /// <summary>Grows when the pages are emptied.</summary>
    internal static int Generation { get; private set; }

    public static GlyphPage Page(int id) => s_pages[id - FirstId];

    internal static void BeginFrame()
    {
        if (!s_full)
            return;
        s_full = false;
        Generation++;
        s_pictures.Clear();
        s_pages.Clear();
        s_x = s_y = s_row = 0;
    }

    /// <summary>Number of a kind of ground below letters: an outline, and the letter itself a little lower.</summary>
    internal static byte Ink(float outline, float lip)
    {
        var ink = (MathF.Round(outline, 3), MathF.Round(lip, 3));
        var at = s_inks.IndexOf(ink);
        if (at >= 0)
            return (byte)at;
        if (s_inks.Count == 256)
            return 1;
        s_inks.Add(ink);
        return (byte)(s_inks.Count - 1);
    }

    internal static Picture Find(Face face, in Shape shape)
    {
        ref var picture = ref CollectionsMarshal.GetValueRefOrAddDefault(s_pictures, shape, out var known);
        return known ? picture : picture = Draw(face, shape);
    }

    /// <summary>Size is in quarters of a pixel, so is the shift to the right.</summary>
    private static Picture Draw(Face face, in Shape shape)
    {
        using var outline = face.Font.GetGlyphPath(shape.Glyph);
        if (outline is null || outline.IsEmpty)
            return default;
        var size = shape.Size / 4f;
        var (stroke, lip) = s_inks[shape.Ink];
        outline.Transform(SKMatrix.CreateScaleTranslation(size, size, shape.Shift / 4f, 0));
        var bounds = outline.Bounds;
        var edge = stroke * size;
        var left = (int)MathF.Floor(bounds.Left - edge) - 1;
        var top = (int)MathF.Floor(bounds.Top - edge) - 1;
        var width = (int)MathF.Ceiling(bounds.Right + edge) + 1 - left;
        var height = (int)MathF.Ceiling(bounds.Bottom + edge + lip * size) + 1 - top;
        s_stroke.StrokeWidth = edge * 2;
        return Add(left, top, width, height, (outline, Paint: stroke > 0 ? s_stroke : s_fill, Lip: lip * size), static (canvas, it) =>
        {
            canvas.DrawPath(it.outline, it.Paint);
            canvas.Translate(0, it.Lip);
            canvas.DrawPath(it.outline, s_fill);
        });
    }

    /// <summary>Paints something onto a free place. Left and top are seen from its origin, downwards.</summary>
    internal static unsafe Picture Add<T>(int left, int top, int width, int height, T what, Action<SKCanvas, T> paint)
    {
        if (width + Gap > GlyphPage.Size || height + Gap > GlyphPage.Size)
            return default;
        var (x, y) = Room(width, height);
        var page = s_pages[^1];
        fixed (byte* pixels = &page.Pixels[(y * GlyphPage.Size + x) * 4])
        {
            using var surface = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul), (nint)pixels, GlyphPage.Size * 4);
            surface.Canvas.Translate(-left, -top);
            paint(surface.Canvas, what);
        }
        page.DirtyFrom = Math.Min(page.DirtyFrom, y);
        page.DirtyTo = Math.Max(page.DirtyTo, y + height);
        const float Pixel = 1f / GlyphPage.Size;
        return new Picture(FirstId + s_pages.Count - 1, new Vector2(left, -(top + height)), new Vector2(width, height),
            x * Pixel, y * Pixel, (x + width) * Pixel, (y + height) * Pixel);
    }

    /// <summary>Rows of letters, from the top of the page down.</summary>
    private static (int X, int Y) Room(int width, int height)
    {
        if (s_x + width > GlyphPage.Size)
            (s_x, s_y, s_row) = (0, s_y + s_row, 0);
        if (s_pages.Count == 0 || s_y + height > GlyphPage.Size)
        {
            s_full = s_pages.Count >= MostPages;
            s_pages.Add(new GlyphPage());
            s_x = s_y = s_row = 0;
        }
        var place = (s_x, s_y);
        s_x += width + Gap;
        s_row = Math.Max(s_row, height + Gap);
        return place;
    }
}
