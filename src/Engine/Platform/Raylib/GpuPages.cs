using Raylib_cs;

namespace Emberwatch.Engine;

/// <summary>Texture pages on the graphics card. Files are read by other threads, ahead of their use where time allows.</summary>
internal sealed unsafe class GpuPages
{
    private sealed class Slot(AtlasPage page)
    {
        public readonly AtlasPage Page = page;
        public readonly Task<byte[]?> Pixels = Task.Run(page.Load);
        public uint Texture;
    }

    private readonly List<Slot?> _atlas = [];
    private readonly List<(GlyphPage Page, uint Texture)> _letters = [];

    public void LoadAhead()
    {
        for (var i = 0; i < Assets.Pages.Count; i++)
            Find(i);
    }

    /// <summary>Spreads what was read ahead over quiet frames.</summary>
    public void UploadOneWaiting()
    {
        foreach (var slot in _atlas)
            if (slot is { Texture: 0, Pixels.IsCompleted: true })
            {
                Upload(slot);
                return;
            }
    }

    public uint Texture(int page)
    {
        if (page >= GlyphAtlas.FirstId)
            return Letters(page);
        var slot = Find(page);
        if (slot.Texture == 0)
            Upload(slot);
        return slot.Texture;
    }

    private Slot Find(int page)
    {
        while (_atlas.Count <= page)
            _atlas.Add(null);
        if (_atlas[page] is { } known && known.Page == Assets.Pages[page])
            return known;
        if (_atlas[page] is { Texture: > 0 } old)
            Rlgl.UnloadTexture(old.Texture);
        return (_atlas[page] = new Slot(Assets.Pages[page]))!;
    }

    private static void Upload(Slot slot)
    {
        var (width, height) = (slot.Page.Width, slot.Page.Height);
        var pixels = slot.Pixels.Result ?? new byte[width * height * 4];
        fixed (byte* data = pixels)
            slot.Texture = Rlgl.LoadTexture(data, width, height, PixelFormat.UncompressedR8G8B8A8, 1);
        int levels;
        Rlgl.GenTextureMipmaps(slot.Texture, width, height, PixelFormat.UncompressedR8G8B8A8, &levels);
        Filter(slot.Texture, Rlgl.TEXTURE_FILTER_MIP_LINEAR);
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
