using Emberwatch.Engine;
using SkiaSharp;

namespace Emberwatch.ContentBuilder;

/// <summary>Shows every sprite of an atlas under its name, so that art can be looked at.</summary>
internal static class SheetCommand
{
    private const int Cell = 168, Columns = 10, Caption = 26;

    public static int Run(ContentFolders folders, string target)
    {
        if (!Assets.Mount(folders.Data)) return 1;
        Directory.CreateDirectory(target);
        using var typeface = SKTypeface.FromStream(new MemoryStream(Assets.Font("EmberRound-Bold")!));
        using var font = new SKFont(typeface, 15);
        var pages = new Dictionary<int, SKImage>();
        foreach (var atlas in Assets.Sprites.GroupBy(sprite => sprite.Name[..sprite.Name.IndexOf('.')]))
        {
            var sprites = atlas.OrderBy(sprite => sprite.Name, StringComparer.Ordinal).ToList();
            using var bitmap = new SKBitmap(Columns * Cell, (sprites.Count + Columns - 1) / Columns * (Cell + Caption));
            using var canvas = new SKCanvas(bitmap);
            canvas.Clear(new SKColor(0x8a, 0x9b, 0xb0));
            for (var i = 0; i < sprites.Count; i++)
            {
                var page = sprites[i].Page;
                if (!pages.TryGetValue(page, out var image)) pages[page] = image = Open(Assets.Pages[page]);
                canvas.Save();
                canvas.Translate(i % Columns * Cell, i / Columns * (Cell + Caption));
                Draw(canvas, font, sprites[i], image);
                canvas.Restore();
            }

            var path = Path.Combine(target, atlas.Key + ".png");
            using var file = File.Create(path);
            bitmap.Encode(file, SKEncodedImageFormat.Png, 100);
            Console.WriteLine($"{path}: {sprites.Count} sprites");
        }

        return 0;
    }

    private static void Draw(SKCanvas canvas, SKFont font, Sprite sprite, SKImage page)
    {
        using var paint = new SKPaint { IsAntialias = true };
        canvas.DrawText(sprite.Name[(sprite.Name.IndexOf('.') + 1)..], Cell / 2f, Cell + 16, SKTextAlign.Center, font, paint);

        var scale = (Cell - 16) / Math.Max(sprite.Size.X, sprite.Size.Y);
        var source = new SKRect(sprite.Left * page.Width, sprite.Top * page.Height, sprite.Right * page.Width, sprite.Bottom * page.Height);
        canvas.Translate((Cell - sprite.Size.X * scale) / 2, (Cell - sprite.Size.Y * scale) / 2);
        canvas.Scale(scale);
        paint.Color = new SKColor(255, 255, 255, 40);
        canvas.DrawRect(0, 0, sprite.Size.X, sprite.Size.Y, paint);
        paint.Color = SKColors.White;
        var place = new SKRect(sprite.Min.X, sprite.Size.Y - sprite.Max.Y, sprite.Max.X, sprite.Size.Y - sprite.Min.Y);
        canvas.DrawImage(page, source, place, new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear), paint);
    }

    private static SKImage Open(AtlasPage page) =>
        SKImage.FromPixelCopy(new SKImageInfo(page.Width, page.Height, SKColorType.Rgba8888, SKAlphaType.Premul), page.Load()!);
}
