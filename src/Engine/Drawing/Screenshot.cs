using SkiaSharp;

namespace Emberwatch.Engine;

/// <summary>
/// A screenshot rendered in software, without window or GPU, with the same pixel calculations as the shader. Used by tests,
/// and to see any screen without having to navigate to it.
/// </summary>
public sealed class Screenshot
{
    private Screenshot(int width, int height)
    {
        (Width, Height) = (width, height);
        Pixels = new uint[width * height];
        Array.Fill(Pixels, Color.Black.PackedValue);
    }

    public int Width { get; }
    public int Height { get; }

    /// <summary>RGBA with red in the lowest byte, top row first.</summary>
    public uint[] Pixels { get; }

    /// <summary>Renders the current frame.</summary>
    /// <param name="pixelRatio">Resolution: image pixels per screen pixel.</param>
    public static Screenshot Take(float pixelRatio = 1)
    {
        var list = new DrawList();
        var previousRatio = Screen.PixelRatio;
        Screen.PixelRatio = pixelRatio;
        Renderer.Draw(list);
        var screenshot = Render(list, pixelRatio);
        Screen.PixelRatio = previousRatio;
        return screenshot;
    }

    public static Screenshot Render(DrawList list, float pixelRatio = 1)
    {
        var screenshot = new Screenshot((int)MathF.Round(Screen.Width * pixelRatio), (int)MathF.Round(Screen.Height * pixelRatio));
        var pages = new Dictionary<int, PageSampler>();
        foreach (ref readonly var batch in list.Batches)
            for (var i = 0; i < batch.PageCount; i++)
                if (!pages.ContainsKey(batch.Pages[i]))
                    pages.Add(batch.Pages[i], PageSampler.ForPage(batch.Pages[i]));

        var bands = Math.Min(Environment.ProcessorCount * 2, 32);
        Parallel.For(0, bands, band =>
        {
            var rows = (From: screenshot.Height * band / bands, To: screenshot.Height * (band + 1) / bands);
            foreach (ref readonly var batch in list.Batches)
                new QuadRasterizer(screenshot, pages, batch, pixelRatio, rows.From, rows.To).Paint(list.Vertices.Slice(batch.First * 4, batch.Count * 4));
        });
        return screenshot;
    }

    public Color GetPixel(int x, int yFromTop)
    {
        var texel = PageSampler.Unpack(Pixels[yFromTop * Width + x]);
        return new Color(texel.X, texel.Y, texel.Z, texel.W);
    }

    public unsafe void Save(string path)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
        fixed (uint* pixels = Pixels)
        {
            using var image = SKImage.FromPixels(new SKImageInfo(Width, Height, SKColorType.Rgba8888, SKAlphaType.Opaque), (nint)pixels);
            using var file = File.Create(path);
            image.Encode(SKEncodedImageFormat.Png, 100).SaveTo(file);
        }
    }
}
