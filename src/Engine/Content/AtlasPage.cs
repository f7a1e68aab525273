namespace Emberwatch.Engine;

/// <summary>A texture page that contains many sprites. Its pixels are only read when <see cref="Load"/> is called.</summary>
public sealed class AtlasPage
{
    /// <summary>Index in <see cref="Assets.Pages"/>.</summary>
    public required int Id { get; init; }

    /// <summary>For example "battle_0" or "ui_0". A page can contain sprites of several atlases.</summary>
    public required string Name { get; init; }

    public required int Width { get; init; }
    public required int Height { get; init; }

    /// <summary>Whether the page is already in GPU memory and needn't be preloaded.</summary>
    internal bool IsUploaded { get; set; }

    /// <summary>Whether the page stays in GPU memory even if it isn't used for a long time.</summary>
    internal bool IsPinned { get; set; }

    internal string FilePath => $"Pages/{Name}.qoi";

    /// <summary>
    /// Decodes the pixels: RGBA with premultiplied alpha, top row first. The result is not cached. Can be called on any thread.
    /// Returns null if the file is missing or damaged.
    /// </summary>
    public unsafe byte[]? Load()
    {
        var pixels = new byte[Width * Height * 4];
        fixed (byte* start = pixels)
            return Assets.LoadPage(this, start) ? pixels : null;
    }
}
