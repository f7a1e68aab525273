using Emberwatch.Engine;

namespace Emberwatch.ContentBuilder.Tests.Formats;

public class ImageFormatTests
{
    [Fact]
    public void An_encoded_image_is_decoded_without_loss()
    {
        // Flat areas, gradients, edges, changing alpha and noise, so that the encoder uses all its chunk types.
        const int width = 97, height = 61;
        var random = new Random(7);
        var pixels = new byte[width * height * 4];
        for (var i = 0; i < width * height; i++)
        {
            var (x, y) = (i % width, i / width);
            int[] color = (y / 10) switch
            {
                0 => [0, 0, 0, 0],
                1 => [x, x, x + 1, 255],
                2 => [x * 2, x * 2 + x % 5, x * 2, 255],
                3 => [x / 20 * 40, 200 - x / 20 * 30, 9, 255],
                4 => [x, x, x, x],
                _ => [random.Next(256), random.Next(256), random.Next(256), random.Next(256)],
            };
            for (var channel = 0; channel < 4; channel++)
                pixels[i * 4 + channel] = (byte)color[channel];
        }

        var (stored, back) = (Qoi.Encode(pixels, width, height), new byte[pixels.Length]);
        Assert.Equal((width, height), Qoi.GetSize(stored));
        Qoi.Decode(stored, back);
        Assert.Equal(pixels, back);
    }

    [Fact]
    public void Sprites_on_a_page_do_not_overlap_and_fill_most_of_it()
    {
        var random = new Random(3);
        var sizes = Enumerable.Range(0, 400).Select(_ => (Width: random.Next(10, 260), Height: random.Next(10, 260))).ToList();
        var (places, pages) = RectanglePacker.Pack(sizes);

        var taken = pages.ConvertAll(page => new bool[page.Width * page.Height]);
        for (var i = 0; i < sizes.Count; i++)
        {
            var page = taken[places[i].Page];
            for (var y = places[i].Y; y < places[i].Y + sizes[i].Height; y++)
            {
                var row = page.AsSpan(y * pages[places[i].Page].Width + places[i].X, sizes[i].Width);
                Assert.False(row.Contains(true));
                row.Fill(true);
            }
        }

        Assert.True(taken.Sum(page => page.Count(cell => cell)) > 0.85 * taken.Sum(page => page.Length));
    }
}
