using System.Collections.Concurrent;
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>A texture page with its half, quarter and smaller sizes, read as a graphics card does.</summary>
internal sealed class PageSampler
{
    private static readonly ConcurrentDictionary<AtlasPage, PageSampler> s_pages = new();

    private readonly List<(uint[] Pixels, int Width, int Height)> _levels = [];

    private PageSampler(ReadOnlySpan<byte> pixels, int width, int height, bool smaller)
    {
        _levels.Add((MemoryMarshal.Cast<byte, uint>(pixels).ToArray(), width, height));
        while (smaller && width > 1 && height > 1)
        {
            _levels.Add((Halved(_levels[^1].Pixels, width, height), width / 2, height / 2));
            (width, height) = (width / 2, height / 2);
        }
    }

    public static PageSampler Of(int page)
    {
        if (page >= GlyphAtlas.FirstId)
            return new PageSampler(GlyphAtlas.Page(page).Pixels, GlyphPage.Size, GlyphPage.Size, smaller: false);
        return s_pages.GetOrAdd(Assets.Pages[page], static page =>
            new PageSampler(page.Load() ?? new byte[page.Width * page.Height * 4], page.Width, page.Height, smaller: true));
    }

    public Vector2 Size => new(_levels[0].Width, _levels[0].Height);

    /// <param name="level">0 for the full size, 1 for half, and between.</param>
    public Vector4 At(float u, float v, float level)
    {
        level = Math.Clamp(level, 0, _levels.Count - 1);
        var whole = (int)level;
        var near = At(u, v, _levels[whole]);
        var rest = level - whole;
        return rest < 0.01f ? near : Vector4.Lerp(near, At(u, v, _levels[whole + 1]), rest);
    }

    private static Vector4 At(float u, float v, in (uint[] Pixels, int Width, int Height) level)
    {
        var (x, y) = (u * level.Width - 0.5f, v * level.Height - 0.5f);
        var (left, top) = ((int)MathF.Floor(x), (int)MathF.Floor(y));
        var upper = Vector4.Lerp(Texel(level, left, top), Texel(level, left + 1, top), x - left);
        var lower = Vector4.Lerp(Texel(level, left, top + 1), Texel(level, left + 1, top + 1), x - left);
        return Vector4.Lerp(upper, lower, y - top);
    }

    private static Vector4 Texel(in (uint[] Pixels, int Width, int Height) level, int x, int y)
    {
        (x, y) = (Math.Clamp(x, 0, level.Width - 1), Math.Clamp(y, 0, level.Height - 1));
        return Unpack(level.Pixels[y * level.Width + x]);
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static Vector4 Unpack(uint texel) => new Vector4(texel & 255, texel >> 8 & 255, texel >> 16 & 255, texel >> 24) / 255;

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static uint Pack(Vector4 color)
    {
        color = Vector4.Clamp(color, Vector4.Zero, Vector4.One) * 255 + new Vector4(0.5f);
        return (uint)color.X | (uint)color.Y << 8 | (uint)color.Z << 16 | (uint)color.W << 24;
    }

    private static uint[] Halved(uint[] from, int width, int height)
    {
        var (w, h) = (width / 2, height / 2);
        var half = new uint[w * h];
        for (var y = 0; y < h; y++)
            for (var x = 0; x < w; x++)
            {
                var at = y * 2 * width + x * 2;
                half[y * w + x] = Pack((Unpack(from[at]) + Unpack(from[at + 1]) + Unpack(from[at + width]) + Unpack(from[at + width + 1])) / 4);
            }
        return half;
    }
}
