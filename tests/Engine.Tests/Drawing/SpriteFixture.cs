using System.Numerics;

namespace Emberwatch.Engine.Tests.Drawing;

/// <summary>
/// A content folder with twelve atlas pages, each with one single-colored sprite of 8 x 8 pixels: "box.red", "box.green",
/// "box.white_2", "box.white_3" and so on.
/// </summary>
public sealed class SpriteFixture : IDisposable
{
    public const int PageCount = 12;
    private const int Size = 8;

    private readonly string _folder = Directory.CreateTempSubdirectory().FullName;

    public SpriteFixture()
    {
        Directory.CreateDirectory(Path.Combine(_folder, "Pages"));
        var index = new ContentIndex();
        for (var i = 0; i < PageCount; i++)
        {
            var (name, color) = i switch { 0 => ("red", Color.Red), 1 => ("green", Color.Green), _ => ($"white_{i}", Color.White) };
            index.Pages.Add(new AtlasPage { Id = i, Name = name, Width = Size, Height = Size });
            index.Sprites.Add(new Sprite
            {
                Name = $"box.{name}",
                PageIndex = i,
                Size = new Vector2(Size),
                Min = Vector2.Zero,
                Max = new Vector2(Size),
                TextureLeft = 0,
                TextureTop = 0,
                TextureRight = 1,
                TextureBottom = 1,
                Pivot = new Vector2(Size / 2f),
                SliceBorders = new Borders(2, 2, 2, 2),
            });
            var pixels = new byte[Size * Size * 4];
            for (var at = 0; at < pixels.Length; at += 4)
                BitConverter.TryWriteBytes(pixels.AsSpan(at), color.PackedValue);
            File.WriteAllBytes(Path.Combine(_folder, "Pages", name + ".qoi"), Qoi.Encode(pixels, Size, Size));
        }
        using (var file = File.Create(Path.Combine(_folder, ContentIndex.FileName)))
            index.Write(file);
        Assert.True(Assets.Mount(_folder));
        HeadlessHost.Reset();
    }

    public static Sprite GetSprite(string name) => Assets.FindSprite($"box.{name}")!;

    public static Sprite GetSprite(int page) => Assets.Sprites.First(it => it.PageIndex == page);

    /// <summary>Color at a screen position, with y pointing up.</summary>
    public static Color GetColor(Screenshot screenshot, float x, float y) => screenshot.GetPixel((int)x, screenshot.Height - 1 - (int)y);

    public static void AssertSimilar(Color expected, Color actual) =>
        Assert.True(MathF.Abs(expected.R - actual.R) + MathF.Abs(expected.G - actual.G) + MathF.Abs(expected.B - actual.B) < 0.03f, $"expected {expected}, got {actual}");

    public void Dispose()
    {
        HeadlessHost.Reset();
        Directory.Delete(_folder, recursive: true);
    }
}
