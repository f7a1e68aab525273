using System.Numerics;
using SkiaSharp;

namespace Emberwatch.Engine;

/// <summary>
/// An outlined text rendered as a single image. Needed for semi-transparent text: if its letters were drawn one by one,
/// the places where their outlines overlap would be visible.
/// </summary>
internal sealed class TextImage
{
    private readonly record struct Key(int Version, int Generation, ushort Size, Color LetterColor, Color OutlineColor, float OutlineWidth, float ShadowOffset);

    private Key _key;
    private GlyphAtlas.GlyphImage _image;

    /// <param name="size">Font size in quarters of a pixel.</param>
    /// <param name="color">Color of the letters, which must be opaque.</param>
    public static GlyphAtlas.GlyphImage GetImage(TextLayout text, ushort size, Color color)
    {
        var key = new Key(text.Version, GlyphAtlas.Generation, size, color, text.OutlineColor, text.OutlineWidth, text.ShadowOffset);
        var cached = text.CachedImage ??= new TextImage();
        if (cached._key != key)
            (cached._key, cached._image) = (key, Paint(text, key));
        return cached._image;
    }

    private static GlyphAtlas.GlyphImage Paint(TextLayout text, Key key)
    {
        var size = key.Size / 4f;
        var letters = new List<(SKPath Path, Color Color)>();
        foreach (ref readonly var item in text.Items)
            if (!item.IsSpace && !item.IsHidden)
                Add(item.Glyph, new Vector2(item.X, item.Y), item.Color ?? key.LetterColor);
        if (text.EllipsisGlyph is { } ellipsis)
            Add(ellipsis.Glyph, ellipsis.Position, key.LetterColor);
        if (letters.Count == 0)
            return default;

        var bounds = letters[0].Path.Bounds;
        foreach (var (path, _) in letters)
            bounds.Union(path.Bounds);
        var (edge, shadowOffset) = (text.OutlineWidth * size, text.ShadowOffset * size);
        var (left, top) = ((int)MathF.Floor(bounds.Left - edge) - 1, (int)MathF.Floor(bounds.Top - edge) - 1);
        var (right, bottom) = ((int)MathF.Ceiling(bounds.Right + edge) + 1, (int)MathF.Ceiling(bounds.Bottom + edge + shadowOffset) + 1);
        var image = GlyphAtlas.Add(left, top, right - left, bottom - top, letters, (canvas, letters) =>
        {
            using var ink = new SKPaint { IsAntialias = true, Color = ToSkColor(key.OutlineColor), Style = SKPaintStyle.StrokeAndFill, StrokeWidth = edge * 2, StrokeJoin = SKStrokeJoin.Round };
            using var fill = new SKPaint { IsAntialias = true, Color = ink.Color };
            foreach (var (path, _) in letters)
                canvas.DrawPath(path, ink);
            canvas.Translate(0, shadowOffset);
            foreach (var (path, _) in letters)
                canvas.DrawPath(path, fill);
            canvas.Translate(0, -shadowOffset);
            foreach (var (path, color) in letters)
            {
                fill.Color = ToSkColor(color);
                canvas.DrawPath(path, fill);
            }
        });
        foreach (var (path, _) in letters)
            path.Dispose();
        return image;

        void Add(Glyph glyph, Vector2 at, Color color)
        {
            if (glyph.Face.Font.GetGlyphPath(glyph.Id) is not { } outline)
                return;
            var scale = size / text.FittedFontSize;
            outline.Transform(SKMatrix.CreateScaleTranslation(size, size, at.X * scale, -MathF.Round(at.Y * scale)));
            letters.Add((outline, color));
        }
    }

    private static SKColor ToSkColor(Color color) => new((byte)(color.R * 255 + 0.5f), (byte)(color.G * 255 + 0.5f), (byte)(color.B * 255 + 0.5f), (byte)(color.A * 255 + 0.5f));
}
