using Raylib_cs;

namespace Emberwatch.Engine;

/// <summary>
/// Texture pages on the graphics card, brought there when something on them is first drawn and let go when nothing was
/// for twenty minutes: the pictures of all places together would take half a gigabyte, but whoever comes home from a
/// long fight must not wait for each tab again.
/// </summary>
internal sealed unsafe class GpuPages
{
    private const int FramesKept = 72_000;

    /// <summary>The first pictures have to come quickly; pages that they don't show wait.</summary>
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

    /// <summary>Between two frames: one page that was read ahead goes up, one that was long out of use goes.</summary>
    public void Tidy()
    {
        _frame++;
        if (_atlas.Length < Assets.Pages.Count)
            Array.Resize(ref _atlas, Assets.Pages.Count);
        for (var i = 0; i < _atlas.Length; i++)
        {
            if (_atlas[i].Texture > 0 && _frame - _atlas[i].LastUse > FramesKept)
            {
                Rlgl.UnloadTexture(_atlas[i].Texture);
                _atlas[i].Page!.IsOnCard = false;
                _atlas[i] = default;
            }
            else if (_frame > QuietFrames && PagePixels.IsReady(Assets.Pages[i]))
            {
                if (_atlas[i].Texture > 0)
                    PagePixels.Take(Assets.Pages[i]); // read ahead for nothing, and too large to keep
                else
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
            if (slot.Texture > 0)
                Rlgl.UnloadTexture(slot.Texture);
            slot = new Slot { Page = Assets.Pages[page], Texture = Upload(Assets.Pages[page]) };
            slot.Page.IsOnCard = true;
        }
        slot.LastUse = _frame;
        return slot.Texture;
    }

    private static uint Upload(AtlasPage page)
    {
        var pixels = PagePixels.Take(page);
        uint texture;
        fixed (uint* data = pixels.All)
            texture = Rlgl.LoadTexture(data, pixels.Width, pixels.Height, PixelFormat.UncompressedR8G8B8A8, pixels.Levels);
        // Mixing two sizes for each pixel would cost half as much again where no graphics card helps, and blur.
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
