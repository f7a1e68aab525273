using System.Collections.Concurrent;
using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>
/// The pixels of a texture page with all its mipmaps. Uses native memory, which can be freed immediately; the
/// garbage collector would hold on to hundreds of megabytes.
/// </summary>
internal sealed unsafe class PageMipmaps : IDisposable
{
    /// <summary>Max. number of preloaded pages that aren't in use yet. Preloading all pages would take half a gigabyte.</summary>
    private const int MaxPreloadedPages = 3;

    private static readonly ConcurrentDictionary<AtlasPage, Task<PageMipmaps>> s_loadTasks = [];
    private static readonly ConcurrentQueue<AtlasPage> s_preloadQueue = [];

    private readonly uint* _pixels;
    private readonly int _pixelCount;

    private PageMipmaps(AtlasPage page)
    {
        (Width, Height) = (page.Width, page.Height);
        for (var (w, h) = (Width, Height); ; (w, h) = (Math.Max(1, w / 2), Math.Max(1, h / 2)))
        {
            _pixelCount += w * h;
            LevelCount++;
            if (w == 1 && h == 1)
                break;
        }
        _pixels = (uint*)NativeMemory.Alloc((nuint)_pixelCount, sizeof(uint));
        if (!Assets.LoadPage(page, (byte*)_pixels))
            Pixels.Clear();
        var from = 0;
        for (var (w, h) = (Width, Height); w > 1 || h > 1; (w, h) = (Math.Max(1, w / 2), Math.Max(1, h / 2)))
        {
            CreateMipmap(Pixels.Slice(from, w * h), w, h, Pixels[(from + w * h)..]);
            from += w * h;
        }
    }

    public int Width { get; }
    public int Height { get; }
    public int LevelCount { get; }

    /// <summary>All mipmaps, starting with the full size.</summary>
    public Span<uint> Pixels => new(_pixels, _pixelCount);

    public void Dispose() => NativeMemory.Free(_pixels);

    /// <summary>Starts to load a page on another thread.</summary>
    public static void Preload(AtlasPage page)
    {
        s_preloadQueue.Enqueue(page);
        PreloadNext();
    }

    /// <summary>
    /// Returns the mipmaps of a page. If the page isn't preloaded, blocks until it is loaded. The caller must dispose the result.
    /// </summary>
    public static PageMipmaps TakeOrLoad(AtlasPage page)
    {
        page.IsUploaded = true;
        var pixels = s_loadTasks.TryRemove(page, out var task) ? task.Result : new PageMipmaps(page);
        PreloadNext();
        return pixels;
    }

    private static void PreloadNext()
    {
        while (s_loadTasks.Count < MaxPreloadedPages && s_preloadQueue.TryDequeue(out var page))
            if (!page.IsUploaded)
                s_loadTasks.GetOrAdd(page, static page => Task.Run(() => new PageMipmaps(page)));
    }

    public static bool IsPreloaded(AtlasPage page) => s_loadTasks.TryGetValue(page, out var task) && task.IsCompleted;

    /// <summary>Creates the next mipmap: averages 2 x 2 pixels, two color channels at a time.</summary>
    private static void CreateMipmap(ReadOnlySpan<uint> from, int width, int height, Span<uint> to)
    {
        const uint ChannelMask = 0x00ff00ff, Rounding = 0x00020002;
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
                var even = (a & ChannelMask) + (b & ChannelMask) + (c & ChannelMask) + (d & ChannelMask) + Rounding >> 2 & ChannelMask;
                var odd = (a >> 8 & ChannelMask) + (b >> 8 & ChannelMask) + (c >> 8 & ChannelMask) + (d >> 8 & ChannelMask) + Rounding >> 2 & ChannelMask;
                row[x] = even | odd << 8;
            }
        }
    }
}
