/*
 * Cuts a sprite out of its atlas page and draws it with Y pointing up, although the canvas has Y
 * pointing down. Page images are loaded on first use and kept in a dictionary by page index until
 * Dispose, so one painter should serve many sprites.
 */
using System.Numerics;
using Emberwatch.Engine;
using SkiaSharp;

namespace Emberwatch.ContentBuilder;

/// <summary>Draws sprites on a Skia canvas.</summary>
internal sealed class SpritePainter : IDisposable
{
    private static readonly SKSamplingOptions Sampling = new(SKFilterMode.Linear, SKMipmapMode.Linear);
    private readonly Dictionary<int, SKImage> _images = [];

    /// <summary>Draws a sprite with the pivot at the canvas's origin, one canvas unit for each unit of the drawing.</summary>
    public void Draw(SKCanvas canvas, Sprite sprite, Vector2 pivot, float alpha = 1)
    {
        if (!_images.TryGetValue(sprite.PageIndex, out var page))
            _images[sprite.PageIndex] = page = LoadImage(Assets.Pages[sprite.PageIndex]);
        // Texture edges are fractions of the page, so they are multiplied by its size.
        var source = new SKRect(sprite.TextureLeft * page.Width, sprite.TextureTop * page.Height, sprite.TextureRight * page.Width, sprite.TextureBottom * page.Height);
        // Negates Y: with the pivot at zero, a sprite from 10 to 30 covers -30 to -10 on the
        // canvas.
        var destination = new SKRect(sprite.Min.X - pivot.X, pivot.Y - sprite.Max.Y, sprite.Max.X - pivot.X, pivot.Y - sprite.Min.Y);
        using var paint = new SKPaint { IsAntialias = true, Color = SKColors.White.WithAlpha((byte)(255 * alpha)) };
        canvas.DrawImage(page, source, destination, Sampling, paint);
    }

    public void Dispose()
    {
        foreach (var image in _images.Values)
            image.Dispose();
    }

    private static SKImage LoadImage(AtlasPage page) =>
        SKImage.FromPixelCopy(new SKImageInfo(page.Width, page.Height, SKColorType.Rgba8888, SKAlphaType.Premul), page.Load()!);
}
