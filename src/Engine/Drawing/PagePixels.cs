using System.Collections.Concurrent;
using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>A texture page with its half, quarter and smaller sizes behind it, down to one pixel: what graphics cards want for small sprites.</summary>
internal sealed class PagePixels
{
    private static readonly ConcurrentDictionary<AtlasPage, Task<PagePixels>> s_coming = [];

    private PagePixels(AtlasPage page)
    {
        (Width, Height) = (page.Width, page.Height);
        var size = 0;
        Levels = 0;
        for (var (w, h) = (Width, Height); ; (w, h) = (Math.Max(1, w / 2), Math.Max(1, h / 2)))
        {
            size += w * h;
            Levels++;
            if (w == 1 && h == 1)
                break;
        }
        All = new uint[size];
        if (page.Load() is { } pixels)
            MemoryMarshal.Cast<byte, uint>(pixels).CopyTo(All);
        var from = 0;
        for (var (w, h) = (Width, Height); w > 1 || h > 1; (w, h) = (Math.Max(1, w / 2), Math.Max(1, h / 2)))
        {
            Halve(All.AsSpan(from, w * h), w, h, All.AsSpan(from + w * h));
            from += w * h;
        }
    }

    public int Width { get; }
    public int Height { get; }
    public int Levels { get; }

    /// <summary>All sizes, the full one first.</summary>
    public uint[] All { get; }

    /// <summary>Reads a page on another thread, for whoever takes it soon.</summary>
    public static void Begin(AtlasPage page) => s_coming.GetOrAdd(page, static page => Task.Run(() => new PagePixels(page)));

    /// <summary>Hands the pixels over and forgets them; waits when they were not read ahead.</summary>
    public static PagePixels Take(AtlasPage page) => s_coming.TryRemove(page, out var coming) ? coming.Result : new PagePixels(page);

    public static bool IsReady(AtlasPage page) => s_coming.TryGetValue(page, out var coming) && coming.IsCompleted;

    /// <summary>Means of four pixels, two colours at a time in one number.</summary>
    private static void Halve(ReadOnlySpan<uint> from, int width, int height, Span<uint> to)
    {
        const uint Odd = 0x00ff00ff, Round = 0x00020002;
        var (halfWidth, halfHeight) = (Math.Max(1, width / 2), Math.Max(1, height / 2));
        for (var y = 0; y < halfHeight; y++)
        {
            var upper = from.Slice(Math.Min(y * 2, height - 1) * width, width);
            var lower = from.Slice(Math.Min(y * 2 + 1, height - 1) * width, width);
            var row = to.Slice(y * halfWidth, halfWidth);
            for (var x = 0; x < row.Length; x++)
            {
                var (left, right) = (x * 2, Math.Min(x * 2 + 1, width - 1));
                var (a, b, c, d) = (upper[left], upper[right], lower[left], lower[right]);
                var even = (a & Odd) + (b & Odd) + (c & Odd) + (d & Odd) + Round >> 2 & Odd;
                var odd = (a >> 8 & Odd) + (b >> 8 & Odd) + (c >> 8 & Odd) + (d >> 8 & Odd) + Round >> 2 & Odd;
                row[x] = even | odd << 8;
            }
        }
    }
}
