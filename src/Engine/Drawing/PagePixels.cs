using System.Collections.Concurrent;
using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>
/// The pixels of a texture page with all its mipmaps. Uses native memory, which can be freed immediately; the
/// garbage collector would hold on to hundreds of megabytes.
/// </summary>
internal sealed unsafe class PagePixels : IDisposable
{
    /// <summary>Max. number of pages to load in advance. All pages at once would need half a gigabyte and all processors.</summary>
    private const int AtOnce = 3;

    private static readonly ConcurrentDictionary<AtlasPage, Task<PagePixels>> s_coming = [];
    private static readonly ConcurrentQueue<AtlasPage> s_wanted = [];

    private readonly uint* _all;
    private readonly int _size;

    private PagePixels(AtlasPage page)
    {
        (Width, Height) = (page.Width, page.Height);
        for (var (w, h) = (Width, Height); ; (w, h) = (Math.Max(1, w / 2), Math.Max(1, h / 2)))
        {
            _size += w * h;
            Levels++;
            if (w == 1 && h == 1)
                break;
        }
        _all = (uint*)NativeMemory.Alloc((nuint)_size, sizeof(uint));
        if (!Assets.LoadPage(page, (byte*)_all))
            All.Clear();
        var from = 0;
        for (var (w, h) = (Width, Height); w > 1 || h > 1; (w, h) = (Math.Max(1, w / 2), Math.Max(1, h / 2)))
        {
            Halve(All.Slice(from, w * h), w, h, All[(from + w * h)..]);
            from += w * h;
        }
    }

    public int Width { get; }
    public int Height { get; }
    public int Levels { get; }

    /// <summary>All mipmaps, starting with the full size.</summary>
    public Span<uint> All => new(_all, _size);

    public void Dispose() => NativeMemory.Free(_all);

    /// <summary>Starts to load a page on another thread.</summary>
    public static void Begin(AtlasPage page)
    {
        s_wanted.Enqueue(page);
        BeginNext();
    }

    /// <summary>Returns the pixels of a page, which the caller must dispose. Blocks if they aren't loaded yet.</summary>
    public static PagePixels Take(AtlasPage page)
    {
        page.IsInUse = true;
        var pixels = s_coming.TryRemove(page, out var coming) ? coming.Result : new PagePixels(page);
        BeginNext();
        return pixels;
    }

    private static void BeginNext()
    {
        while (s_coming.Count < AtOnce && s_wanted.TryDequeue(out var page))
            if (!page.IsInUse)
                s_coming.GetOrAdd(page, static page => Task.Run(() => new PagePixels(page)));
    }

    public static bool IsReady(AtlasPage page) => s_coming.TryGetValue(page, out var coming) && coming.IsCompleted;

    /// <summary>Creates the next mipmap: averages 2 x 2 pixels, two color channels at a time.</summary>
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
