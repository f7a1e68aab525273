using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace HVT;

/// <summary>Combines several screenshots in one image, row by row. Each screenshot is cropped to its center.</summary>
internal sealed class ScreenshotSheet : IDisposable
{
    private readonly Vector2 _size;
    private readonly int _columns;
    private readonly SKBitmap _sheet;
    private readonly SKCanvas _canvas;
    private int _count;

    /// <param name="size">Size of each screenshot. Limited to the size of the screen.</param>
    public ScreenshotSheet(int count, int columns, Vector2 size)
    {
        _size = Vector2.Min(size, new Vector2(Screen.Width, Screen.Height));
        _columns = Math.Min(count, columns);
        _sheet = new SKBitmap(_columns * (int)_size.X, (count + _columns - 1) / _columns * (int)_size.Y);
        _canvas = new SKCanvas(_sheet);
    }

    public void Add(Screenshot screenshot)
    {
        var position = new Vector2(_count % _columns, _count / _columns) * _size;
        _count++;
        using var image = new SKBitmap(new SKImageInfo(screenshot.Width, screenshot.Height, SKColorType.Rgba8888, SKAlphaType.Opaque));
        MemoryMarshal.AsBytes(screenshot.Pixels.AsSpan()).CopyTo(image.GetPixelSpan());
        var from = (new Vector2(screenshot.Width, screenshot.Height) - _size) / 2;
        _canvas.DrawBitmap(image, SKRect.Create(from.X, from.Y, _size.X, _size.Y), SKRect.Create(position.X, position.Y, _size.X, _size.Y), SKSamplingOptions.Default);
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
