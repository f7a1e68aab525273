using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace HVT;

/// <summary>Combines several screenshots in one image, row by row. Each screenshot is cropped to its center.</summary>
internal sealed class ScreenshotSheet : IDisposable
{
    private readonly Vector2 _screenshotSize;
    private readonly int _columnCount;
    private readonly SKBitmap _sheet;
    private readonly SKCanvas _canvas;
    private int _screenshotCount;

    /// <param name="size">Size of each screenshot. Limited to the size of the screen.</param>
    public ScreenshotSheet(int count, int columnCount, Vector2 size)
    {
        _screenshotSize = Vector2.Min(size, new Vector2(Screen.Width, Screen.Height));
        _columnCount = Math.Min(count, columnCount);
        _sheet = new SKBitmap(_columnCount * (int)_screenshotSize.X, (count + _columnCount - 1) / _columnCount * (int)_screenshotSize.Y);
        _canvas = new SKCanvas(_sheet);
    }

    public void Add(Screenshot screenshot)
    {
        var position = new Vector2(_screenshotCount % _columnCount, _screenshotCount / _columnCount) * _screenshotSize;
        _screenshotCount++;
        using var image = new SKBitmap(new SKImageInfo(screenshot.Width, screenshot.Height, SKColorType.Rgba8888, SKAlphaType.Opaque));
        MemoryMarshal.AsBytes(screenshot.Pixels.AsSpan()).CopyTo(image.GetPixelSpan());
        var from = (new Vector2(screenshot.Width, screenshot.Height) - _screenshotSize) / 2;
        _canvas.DrawBitmap(image, SKRect.Create(from.X, from.Y, _screenshotSize.X, _screenshotSize.Y), SKRect.Create(position.X, position.Y, _screenshotSize.X, _screenshotSize.Y), SKSamplingOptions.Default);
    }

    public void Save(string file)
    {
        using var target = File.Create(file);
        _sheet.Encode(target, SKEncodedImageFormat.Png, 90);
    }

    public void Dispose()
    {
        _canvas.Dispose();
        _sheet.Dispose();
    }
}
