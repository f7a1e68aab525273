using SkiaSharp;
using Svg.Skia;

namespace Emberwatch.ContentBuilder;

/// <summary>A drawing or one of its parts, rendered and cropped to the visible pixels. Alpha is premultiplied.</summary>
/// <param name="X">Position of the left edge in the whole drawing, in pixels.</param>
/// <param name="Y">Position of the upper edge in the whole drawing, in pixels.</param>
internal sealed record RenderedDrawing(int X, int Y, int Width, int Height, byte[] Pixels)
{
    /// <summary>Width of the transparent border, in pixels. It keeps the edges antialiased when the sprite is drawn.</summary>
    private const int EdgeMargin = 1;

    /// <param name="scale">Pixels for each unit of the drawing.</param>
    public static RenderedDrawing Render(Drawing drawing, string? part, float scale)
    {
        var width = (int)MathF.Ceiling(drawing.Size.X * scale - 0.01f);
        var height = (int)MathF.Ceiling(drawing.Size.Y * scale - 0.01f);

        // The parts of a rig may extend beyond the edges of the drawing, so render them with a margin. The layers of a scene are
        // cropped at the edges.
        var margin = part != null && drawing.AtlasName != "Scene" ? Math.Max(width, height) / 3 : 0;
        var info = new SKImageInfo(width + 2 * margin, height + 2 * margin, SKColorType.Rgba8888, SKAlphaType.Premul);
        using var surface = SKSurface.Create(info);
        using (var svg = new SKSvg())
        {
            svg.FromSvg(drawing.GetSvg(part));
            surface.Canvas.Translate(margin, margin);
            surface.Canvas.Scale(scale);
            surface.Canvas.DrawPicture(svg.Picture);
        }

        using var pixels = surface.PeekPixels();
        return Crop(pixels.GetPixelSpan<byte>(), info.Width, info.Height, margin);
    }

    private static RenderedDrawing Crop(ReadOnlySpan<byte> pixels, int width, int height, int margin)
    {
        var (left, top, right, bottom) = (width, height, 0, 0);
        for (var y = 0; y < height; y++)
        {
            for (var x = 0; x < width; x++)
            {
                if (pixels[(y * width + x) * 4 + 3] == 0)
                    continue;
                left = Math.Min(left, x);
                right = Math.Max(right, x + 1);
                top = Math.Min(top, y);
                bottom = y + 1;
            }
        }

        if (right == 0)
            (left, top, right, bottom) = (0, 0, 1, 1);
        (left, top) = (Math.Max(0, left - EdgeMargin), Math.Max(0, top - EdgeMargin));
        (right, bottom) = (Math.Min(width, right + EdgeMargin), Math.Min(height, bottom + EdgeMargin));

        var croppedPixels = new byte[(right - left) * (bottom - top) * 4];
        for (var y = top; y < bottom; y++)
            pixels.Slice((y * width + left) * 4, (right - left) * 4).CopyTo(croppedPixels.AsSpan((y - top) * (right - left) * 4));
        return new RenderedDrawing(left - margin, top - margin, right - left, bottom - top, croppedPixels);
    }
}
