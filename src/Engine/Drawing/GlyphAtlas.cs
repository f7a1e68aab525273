using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Emberwatch.Engine;

/// <summary>A texture page that is filled with white glyphs at runtime. Alpha is premultiplied.</summary>
public sealed class GlyphPage
{
    public const int Size = 1024;

    public byte[] Pixels { get; } = new byte[Size * Size * 4];

    /// <summary>
    /// The first row that has changed since the last upload to the GPU. <see cref="DirtyRowEnd"/> is the row after the last
    /// changed one.
    /// </summary>
    public int DirtyRowStart { get; internal set; } = Size;
    public int DirtyRowEnd { get; internal set; }

    /// <summary>Call this after uploading the changed rows to the GPU.</summary>
    public void MarkUploaded() => (DirtyRowStart, DirtyRowEnd) = (Size, 0);
}

/// <summary>
/// Cache of rendered glyphs, with an image for each font size, outline and subpixel position (in quarters of a pixel). When
/// all pages are full, they are cleared before the next frame. Glyphs that are still in use are then rendered again.
/// </summary>
public static class GlyphAtlas
{
    /// <summary>IDs of glyph pages start here. Lower page IDs are indices of <see cref="Assets.Pages"/>.</summary>
    public const int FirstPageId = 1 << 16;

    private const int MaxPages = 12;
    private const int Padding = 1;

    /// <summary>Max. font size in pixels. Larger text is scaled up.</summary>
    internal const float MaxFontSize = 200;

    /// <summary>Identifies a rendered glyph. Font size and horizontal shift are in quarters of a pixel.</summary>
    internal readonly record struct GlyphKey(ushort Face, ushort Glyph, ushort Size, byte OutlineStyle, byte Shift);

    /// <summary>
    /// A rendered glyph: its area on a glyph page, and its lower left corner relative to the glyph's origin on the baseline.
    /// </summary>
    internal readonly record struct GlyphImage(int Page, Vector2 Corner, Vector2 Size, float TextureLeft, float TextureTop, float TextureRight, float TextureBottom);

    private static readonly Dictionary<GlyphKey, GlyphImage> s_images = [];
    private static readonly List<GlyphPage> s_pages = [];
    private static readonly List<(float OutlineWidth, float ShadowOffset)> s_outlineStyles = [default];
    private static readonly SKPaint s_fillPaint = new() { IsAntialias = true, Color = SKColors.White };
    private static readonly SKPaint s_strokePaint = new()
    {
        IsAntialias = true,
        Color = SKColors.White,
        Style = SKPaintStyle.StrokeAndFill,
        StrokeJoin = SKStrokeJoin.Round,
        StrokeCap = SKStrokeCap.Round,
    };
    private static int s_nextX, s_nextY, s_rowHeight;
    private static bool s_isFull;

    /// <summary>Incremented when the glyph pages are cleared, which invalidates every <see cref="GlyphImage"/>.</summary>
    internal static int Generation { get; private set; }

    public static GlyphPage GetPage(int id) => s_pages[id - FirstPageId];

    internal static void BeginFrame()
    {
        if (!s_isFull)
            return;
        s_isFull = false;
        Generation++;
        s_images.Clear();
        s_pages.Clear();
        s_nextX = s_nextY = s_rowHeight = 0;
    }

    /// <summary>Returns the ID for a combination of outline width and shadow offset.</summary>
    internal static byte GetOutlineStyleId(float outlineWidth, float shadowOffset)
    {
        var style = (MathF.Round(outlineWidth, 3), MathF.Round(shadowOffset, 3));
        var index = s_outlineStyles.IndexOf(style);
        if (index >= 0)
            return (byte)index;
        if (s_outlineStyles.Count == 256)
            return 1; // all IDs are in use: draw the text with the first outline style instead
        s_outlineStyles.Add(style);
        return (byte)(s_outlineStyles.Count - 1);
    }

    internal static GlyphImage GetImage(FontFace face, in GlyphKey key)
    {
        ref var image = ref CollectionsMarshal.GetValueRefOrAddDefault(s_images, key, out var known);
        return known ? image : image = RenderGlyph(face, key);
    }

    private static GlyphImage RenderGlyph(FontFace face, in GlyphKey key)
    {
        using var outline = face.Font.GetGlyphPath(key.Glyph);
        if (outline is null || outline.IsEmpty)
            return default;
        var size = key.Size / 4f;
        var (stroke, shadowOffset) = s_outlineStyles[key.OutlineStyle];
        outline.Transform(SKMatrix.CreateScaleTranslation(size, size, key.Shift / 4f, 0));
        var bounds = outline.Bounds;
        var edge = stroke * size;
        var left = (int)MathF.Floor(bounds.Left - edge) - 1;
        var top = (int)MathF.Floor(bounds.Top - edge) - 1;
        var width = (int)MathF.Ceiling(bounds.Right + edge) + 1 - left;
        var height = (int)MathF.Ceiling(bounds.Bottom + edge + shadowOffset * size) + 1 - top;
        s_strokePaint.StrokeWidth = edge * 2;
        return Add(left, top, width, height, (outline, Paint: stroke > 0 ? s_strokePaint : s_fillPaint, ShadowOffset: shadowOffset * size), static (canvas, it) =>
        {
            canvas.DrawPath(it.outline, it.Paint);
            canvas.Translate(0, it.ShadowOffset);
            canvas.DrawPath(it.outline, s_fillPaint);
        });
    }

    /// <summary>Allocates an area on a glyph page and renders an image there.</summary>
    /// <param name="left">Left edge of the image, relative to the pen position.</param>
    /// <param name="top">Upper edge of the image, relative to the pen position, with y pointing down.</param>
    internal static unsafe GlyphImage Add<T>(int left, int top, int width, int height, T state, Action<SKCanvas, T> paint)
    {
        if (width + Padding > GlyphPage.Size || height + Padding > GlyphPage.Size)
            return default;
        var (x, y) = AllocateArea(width, height);
        var page = s_pages[^1];
        fixed (byte* pixels = &page.Pixels[(y * GlyphPage.Size + x) * 4])
        {
            using var surface = SKSurface.Create(new SKImageInfo(width, height, SKColorType.Rgba8888, SKAlphaType.Premul), (nint)pixels, GlyphPage.Size * 4);
            surface.Canvas.Translate(-left, -top);
            paint(surface.Canvas, state);
        }
        page.DirtyRowStart = Math.Min(page.DirtyRowStart, y);
        page.DirtyRowEnd = Math.Max(page.DirtyRowEnd, y + height);
        const float Pixel = 1f / GlyphPage.Size;
        return new GlyphImage(FirstPageId + s_pages.Count - 1, new Vector2(left, -(top + height)), new Vector2(width, height),
            x * Pixel, y * Pixel, (x + width) * Pixel, (y + height) * Pixel);
    }

    /// <summary>Returns a free area on the last glyph page. Pages are filled in rows from top to bottom.</summary>
    private static (int X, int Y) AllocateArea(int width, int height)
    {
        if (s_nextX + width > GlyphPage.Size)
            (s_nextX, s_nextY, s_rowHeight) = (0, s_nextY + s_rowHeight, 0);
        if (s_pages.Count == 0 || s_nextY + height > GlyphPage.Size)
        {
            s_isFull = s_pages.Count >= MaxPages;
            s_pages.Add(new GlyphPage());
            s_nextX = s_nextY = s_rowHeight = 0;
        }
        var position = (s_nextX, s_nextY);
        s_nextX += width + Padding;
        s_rowHeight = Math.Max(s_rowHeight, height + Padding);
        return position;
    }
}
