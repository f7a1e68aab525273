using System.Collections.Concurrent;
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>Samples a texture page with bilinear filtering and mipmaps, like a GPU.</summary>
internal sealed class PageSampler
{
    private static readonly ConcurrentDictionary<AtlasPage, PageSampler> s_samplers = new();

    /// <summary>Negative, to prefer a slightly too sharp mipmap to a blurred one.</summary>
    public const float MipmapBias = -0.4f;

    private readonly uint[] _pixels;
    private readonly List<(int Start, int Width, int Height)> _mipmaps = [];

    private PageSampler(uint[] pixels, int width, int height, int levels)
    {
        _pixels = pixels;
        for (var start = 0; _mipmaps.Count < levels; (width, height) = (Math.Max(1, width / 2), Math.Max(1, height / 2)))
        {
            _mipmaps.Add((start, width, height));
            start += width * height;
        }
    }

    public static PageSampler ForPage(int pageId)
    {
        if (pageId >= GlyphAtlas.FirstPageId)
            return new PageSampler(MemoryMarshal.Cast<byte, uint>(GlyphAtlas.GetPage(pageId).Pixels).ToArray(), GlyphPage.Size, GlyphPage.Size, 1);
        return s_samplers.GetOrAdd(Assets.Pages[pageId], static page =>
        {
            using var pixels = PageMipmaps.TakeOrLoad(page);
            return new PageSampler(pixels.Pixels.ToArray(), pixels.Width, pixels.Height, pixels.LevelCount);
        });
    }

    public Vector2 Size => new(_mipmaps[0].Width, _mipmaps[0].Height);

    /// <param name="mipmapLevel">0 is the full size, 1 half the size.</param>
    public Vector4 Sample(float u, float v, float mipmapLevel) =>
        Sample(u, v, _mipmaps[Math.Clamp((int)MathF.Ceiling(mipmapLevel + MipmapBias - 0.5f), 0, _mipmaps.Count - 1)]);

    private Vector4 Sample(float u, float v, in (int Start, int Width, int Height) level)
    {
        var (x, y) = (u * level.Width - 0.5f, v * level.Height - 0.5f);
        var (left, top) = ((int)MathF.Floor(x), (int)MathF.Floor(y));
        var upper = Vector4.Lerp(GetTexel(level, left, top), GetTexel(level, left + 1, top), x - left);
        var lower = Vector4.Lerp(GetTexel(level, left, top + 1), GetTexel(level, left + 1, top + 1), x - left);
        return Vector4.Lerp(upper, lower, y - top);
    }

    private Vector4 GetTexel(in (int Start, int Width, int Height) level, int x, int y) =>
        Unpack(_pixels[level.Start + Math.Clamp(y, 0, level.Height - 1) * level.Width + Math.Clamp(x, 0, level.Width - 1)]);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static Vector4 Unpack(uint texel) => new Vector4(texel & 255, texel >> 8 & 255, texel >> 16 & 255, texel >> 24) / 255;

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    public static uint Pack(Vector4 color)
    {
        color = Vector4.Clamp(color, Vector4.Zero, Vector4.One) * 255 + new Vector4(0.5f);
        return (uint)color.X | (uint)color.Y << 8 | (uint)color.Z << 16 | (uint)color.W << 24;
    }
}
