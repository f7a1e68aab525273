using SkiaSharp;

namespace Emberwatch.Engine;

/// <summary>
/// A screenshot rendered in software, without window or GPU, with the same pixel calculations as the shader. For tests,
/// and for screenshots of screens without having to navigate there.
/// </summary>
public sealed class Picture
{
    private Picture(int width, int height)
    {
        (Width, Height) = (width, height);
        Pixels = new uint[width * height];
        Array.Fill(Pixels, Color.Black.Packed);
    }

    public int Width { get; }
    public int Height { get; }

    /// <summary>RGBA with red in the lowest byte, top row first.</summary>
    public uint[] Pixels { get; }

    /// <summary>Renders the current frame.</summary>
    /// <param name="sharpness">Resolution: image pixels per screen pixel.</param>
    public static Picture Take(float sharpness = 1)
    {
        var list = new DrawList();
        var before = Screen.Sharpness;
        Screen.Sharpness = sharpness;
        Renderer.Draw(list);
        var picture = Of(list, sharpness);
        Screen.Sharpness = before;
        return picture;
    }

    public static Picture Of(DrawList list, float sharpness = 1)
    {
        var picture = new Picture((int)MathF.Round(Screen.Width * sharpness), (int)MathF.Round(Screen.Height * sharpness));
        var pages = new Dictionary<int, PageSampler>();
        foreach (ref readonly var batch in list.Batches)
            for (var i = 0; i < batch.PageCount; i++)
                if (!pages.ContainsKey(batch.Pages[i]))
                    pages.Add(batch.Pages[i], PageSampler.Of(batch.Pages[i]));

        var bands = Math.Min(Environment.ProcessorCount * 2, 32);
        Parallel.For(0, bands, band =>
        {
            var rows = (From: picture.Height * band / bands, To: picture.Height * (band + 1) / bands);
            foreach (ref readonly var batch in list.Batches)
                new QuadPainter(picture, pages, batch, sharpness, rows.From, rows.To).Paint(list.Vertices.Slice(batch.First * 4, batch.Count * 4));
        });
        return picture;
    }

    public Color At(int x, int yFromTop)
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
