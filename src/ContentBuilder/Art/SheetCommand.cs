/*
 * Draws the sprites of the built assets into one PNG for each atlas, as a grid with captions. Run
 * moves the canvas to each cell and Draw fills it, relative to the cell's corner. One
 * SpritePainter serves the whole run, so a page image is loaded once even if several sheets need
 * it.
 */
using System.Numerics;
using Emberwatch.Engine;
using SkiaSharp;

namespace Emberwatch.ContentBuilder;

/// <summary>Saves an overview image of each atlas, showing all sprites with their names.</summary>
internal static class SheetCommand
{
    private const int CellSize = 168, ColumnCount = 10, CaptionHeight = 26;

    public static void Run(string target)
    {
        Directory.CreateDirectory(target);
        using var typeface = SKTypeface.FromStream(new MemoryStream(Assets.ReadFont("EmberRound-Bold")!));
        using var font = new SKFont(typeface, 15);
        using var painter = new SpritePainter();
        foreach (var atlas in Assets.Sprites.Where(sprite => sprite.AtlasName.Length > 0).GroupBy(sprite => sprite.AtlasName))
        {
            var sprites = atlas.OrderBy(sprite => sprite.Name, StringComparer.Ordinal).ToList();
            // Rounds the rows up: 23 sprites take 3 rows, which makes the image 582 pixels high.
            using var bitmap = new SKBitmap(ColumnCount * CellSize, (sprites.Count + ColumnCount - 1) / ColumnCount * (CellSize + CaptionHeight));
            using var canvas = new SKCanvas(bitmap);
            canvas.Clear(new SKColor(0x8a, 0x9b, 0xb0));
            for (var i = 0; i < sprites.Count; i++)
            {
                // Draw moves and scales the canvas; without Save and Restore, each cell would
                // inherit the changes of the one before.
                canvas.Save();
                canvas.Translate(i % ColumnCount * CellSize, i / ColumnCount * (CellSize + CaptionHeight));
                Draw(canvas, font, sprites[i], painter);
                canvas.Restore();
            }

            var path = Path.Combine(target, atlas.Key + ".png");
            using var file = File.Create(path);
            bitmap.Encode(file, SKEncodedImageFormat.Png, 100);
            Console.WriteLine($"{path}: {sprites.Count} sprites");
        }
    }

    private static void Draw(SKCanvas canvas, SKFont font, Sprite sprite, SpritePainter painter)
    {
        using var paint = new SKPaint { IsAntialias = true };
        // Cuts the name after its first dot. Without a dot, IndexOf gives -1 and the whole name
        // remains.
        canvas.DrawText(sprite.Name[(sprite.Name.IndexOf('.') + 1)..], CellSize / 2f, CellSize + 16, SKTextAlign.Center, font, paint);

        var scale = (CellSize - 16) / Math.Max(sprite.Size.X, sprite.Size.Y);
        // Puts the origin at the sprite's lower left corner, because the painter draws upward from
        // there. A sprite of 100 x 50 gets scale 1.52 and the origin (8, 122).
        canvas.Translate((CellSize - sprite.Size.X * scale) / 2, (CellSize + sprite.Size.Y * scale) / 2);
        canvas.Scale(scale);
        paint.Color = new SKColor(255, 255, 255, 40);
        canvas.DrawRect(0, -sprite.Size.Y, sprite.Size.X, sprite.Size.Y, paint);
        painter.Draw(canvas, sprite, Vector2.Zero);
    }
}
