using Raylib_cs;

namespace Emberwatch.Engine;

/// <summary>
/// The atlas pages in GPU memory. A page is uploaded once its pixels are preloaded, or when one of its sprites is first
/// drawn. It is unloaded after a minute without use, unless <see cref="AtlasPage.IsPinned"/> is set.
/// </summary>
internal sealed unsafe class GpuAtlasPages
{
    private const int MaxUnusedFrames = 3600;

    /// <summary>Number of frames after startup in which no preloaded page is uploaded: an upload would delay the frame.</summary>
    private const int StartupFrames = 30;

    private struct AtlasTexture
    {
        public AtlasPage? Page;
        public uint Texture;
        public int LastUsedFrame;
    }

    private readonly List<(GlyphPage Page, uint Texture)> _glyphPages = [];
    private AtlasTexture[] _atlasTextures = [];
    private int _frameCount;

    /// <summary>Unloads unused atlas pages and uploads one preloaded page. Called after each frame.</summary>
    public void UpdatePages()
    {
        _frameCount++;
        if (_atlasTextures.Length < Assets.Pages.Count)
            Array.Resize(ref _atlasTextures, Assets.Pages.Count);
        for (var i = 0; i < _atlasTextures.Length; i++)
        {
            if (_atlasTextures[i].Page is { IsPinned: false } && _frameCount - _atlasTextures[i].LastUsedFrame > MaxUnusedFrames)
                Unload(ref _atlasTextures[i]);
            else if (_frameCount > StartupFrames && PageMipmaps.IsPreloaded(Assets.Pages[i]))
            {
                GetTexture(i);
                return;
            }
        }
    }

    public uint GetTexture(int page)
    {
        if (page >= GlyphAtlas.FirstPageId)
            return GetGlyphTexture(page);
        if (page >= _atlasTextures.Length)
            Array.Resize(ref _atlasTextures, Assets.Pages.Count);
        ref var slot = ref _atlasTextures[page];
        if (slot.Page != Assets.Pages[page])
        {
            if (slot.Page is not null)
                Unload(ref slot);
            slot = new AtlasTexture { Page = Assets.Pages[page], Texture = Upload(Assets.Pages[page]) };
        }
        slot.LastUsedFrame = _frameCount;
        return slot.Texture;
    }

    private static void Unload(ref AtlasTexture slot)
    {
        Rlgl.UnloadTexture(slot.Texture);
        slot.Page!.IsUploaded = false;
        slot = default;
    }

    private static uint Upload(AtlasPage page)
    {
        using var pixels = PageMipmaps.TakeOrLoad(page);
        uint texture;
        fixed (uint* data = pixels.Pixels)
            texture = Rlgl.LoadTexture(data, pixels.Width, pixels.Height, PixelFormat.UncompressedR8G8B8A8, pixels.LevelCount);
        // No trilinear filtering: blending two mipmap levels blurs, and takes 50 % more time with software rendering.
        SetFilter(texture, Rlgl.TEXTURE_FILTER_LINEAR_MIP_NEAREST);
        Rlgl.TextureParameters(texture, Rlgl.TEXTURE_MIPMAP_BIAS_RATIO, (int)(PageSampler.MipmapBias * 100));
        return texture;
    }

    private uint GetGlyphTexture(int id)
    {
        var page = GlyphAtlas.GetPage(id);
        var index = id - GlyphAtlas.FirstPageId;
        while (_glyphPages.Count <= index)
            _glyphPages.Add(default);
        var (uploadedPage, texture) = _glyphPages[index];
        if (texture == 0)
        {
            fixed (byte* data = page.Pixels)
                texture = Rlgl.LoadTexture(data, GlyphPage.Size, GlyphPage.Size, PixelFormat.UncompressedR8G8B8A8, 1);
            SetFilter(texture, Rlgl.TEXTURE_FILTER_LINEAR);
        }
        else if (uploadedPage != page || page.DirtyRowStart < page.DirtyRowEnd)
        {
            var (from, to) = uploadedPage == page ? (page.DirtyRowStart, page.DirtyRowEnd) : (0, GlyphPage.Size);
            fixed (byte* data = &page.Pixels[from * GlyphPage.Size * 4])
                Rlgl.UpdateTexture(texture, 0, from, GlyphPage.Size, to - from, PixelFormat.UncompressedR8G8B8A8, data);
        }
        page.MarkUploaded();
        _glyphPages[index] = (page, texture);
        return texture;
    }

    private static void SetFilter(uint texture, int minFilter)
    {
        Rlgl.TextureParameters(texture, Rlgl.TEXTURE_MIN_FILTER, minFilter);
        Rlgl.TextureParameters(texture, Rlgl.TEXTURE_MAG_FILTER, Rlgl.TEXTURE_FILTER_LINEAR);
        Rlgl.TextureParameters(texture, Rlgl.TEXTURE_WRAP_S, Rlgl.TEXTURE_WRAP_CLAMP);
        Rlgl.TextureParameters(texture, Rlgl.TEXTURE_WRAP_T, Rlgl.TEXTURE_WRAP_CLAMP);
    }
}
