using Raylib_cs;

namespace Emberwatch.Engine;

/// <summary>
/// The texture pages in GPU memory. A page is uploaded when it was preloaded, or when something on it is first drawn. It is
/// unloaded after a minute without use, unless <see cref="AtlasPage.IsKept"/> is set.
/// </summary>
internal sealed unsafe class GpuPages
{
    private const int FramesKept = 3600;

    /// <summary>Number of frames after the start that must not be delayed by uploading preloaded pages.</summary>
    private const int QuietFrames = 30;

    private struct Slot
    {
        public AtlasPage? Page;
        public uint Texture;
        public int LastUse;
    }

    private readonly List<(GlyphPage Page, uint Texture)> _letters = [];
    private Slot[] _atlas = [];
    private int _frame;

    /// <summary>Called after each frame. Unloads unused pages and uploads one preloaded page.</summary>
    public void Tidy()
    {
        _frame++;
        if (_atlas.Length < Assets.Pages.Count)
            Array.Resize(ref _atlas, Assets.Pages.Count);
        for (var i = 0; i < _atlas.Length; i++)
        {
            if (_atlas[i].Page is { IsKept: false } && _frame - _atlas[i].LastUse > FramesKept)
                LetGo(ref _atlas[i]);
            else if (_frame > QuietFrames && PagePixels.IsReady(Assets.Pages[i]))
            {
                Texture(i);
                return;
            }
        }
    }

    public uint Texture(int page)
    {
        if (page >= GlyphAtlas.FirstId)
            return Letters(page);
        if (page >= _atlas.Length)
            Array.Resize(ref _atlas, Assets.Pages.Count);
        ref var slot = ref _atlas[page];
        if (slot.Page != Assets.Pages[page])
        {
            if (slot.Page is not null)
                LetGo(ref slot);
            slot = new Slot { Page = Assets.Pages[page], Texture = Upload(Assets.Pages[page]) };
        }
        slot.LastUse = _frame;
        return slot.Texture;
    }

    private static void LetGo(ref Slot slot)
    {
        Rlgl.UnloadTexture(slot.Texture);
        slot.Page!.IsInUse = false;
        slot = default;
    }

    private static uint Upload(AtlasPage page)
    {
        using var pixels = PagePixels.Take(page);
        uint texture;
        fixed (uint* data = pixels.All)
            texture = Rlgl.LoadTexture(data, pixels.Width, pixels.Height, PixelFormat.UncompressedR8G8B8A8, pixels.Levels);
        // No trilinear filtering: blending two mipmap levels blurs, and takes 50 % more time with software rendering.
        Filter(texture, Rlgl.TEXTURE_FILTER_LINEAR_MIP_NEAREST);
        Rlgl.TextureParameters(texture, Rlgl.TEXTURE_MIPMAP_BIAS_RATIO, (int)(PageSampler.Bias * 100));
        return texture;
    }

    private uint Letters(int id)
    {
        var page = GlyphAtlas.Page(id);
        var at = id - GlyphAtlas.FirstId;
        while (_letters.Count <= at)
            _letters.Add(default);
        var (known, texture) = _letters[at];
        if (texture == 0)
        {
            fixed (byte* data = page.Pixels)
                texture = Rlgl.LoadTexture(data, GlyphPage.Size, GlyphPage.Size, PixelFormat.UncompressedR8G8B8A8, 1);
            Filter(texture, Rlgl.TEXTURE_FILTER_LINEAR);
        }
        else if (known != page || page.DirtyFrom < page.DirtyTo)
        {
            var (from, to) = known == page ? (page.DirtyFrom, page.DirtyTo) : (0, GlyphPage.Size);
            fixed (byte* data = &page.Pixels[from * GlyphPage.Size * 4])
                Rlgl.UpdateTexture(texture, 0, from, GlyphPage.Size, to - from, PixelFormat.UncompressedR8G8B8A8, data);
        }
        page.Uploaded();
        _letters[at] = (page, texture);
        return texture;
    }

    private static void Filter(uint texture, int smaller)
    {
        Rlgl.TextureParameters(texture, Rlgl.TEXTURE_MIN_FILTER, smaller);
        Rlgl.TextureParameters(texture, Rlgl.TEXTURE_MAG_FILTER, Rlgl.TEXTURE_FILTER_LINEAR);
        Rlgl.TextureParameters(texture, Rlgl.TEXTURE_WRAP_S, Rlgl.TEXTURE_WRAP_CLAMP);
        Rlgl.TextureParameters(texture, Rlgl.TEXTURE_WRAP_T, Rlgl.TEXTURE_WRAP_CLAMP);
    }
}
