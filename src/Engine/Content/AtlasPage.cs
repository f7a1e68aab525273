namespace Emberwatch.Engine;

/// <summary>One texture full of sprites. Nothing is read before <see cref="Load"/>.</summary>
public sealed class AtlasPage
{
    /// <summary>Index in <see cref="Assets.Pages"/>.</summary>
    public required int Id { get; init; }

    /// <summary>What is drawn together lies on the same pages, whatever its atlas: "battle_0", "ui_0".</summary>
    public required string Name { get; init; }

    public required int Width { get; init; }
    public required int Height { get; init; }

    /// <summary>Whoever draws has its pixels; nobody needs to read it.</summary>
    internal bool IsInUse { get; set; }

    /// <summary>Whoever draws keeps them, however long nothing on it is seen.</summary>
    internal bool IsKept { get; set; }

    internal string File => $"Pages/{Name}.qoi";

    /// <summary>
    /// Width x Height x 4 bytes, RGBA with the colours multiplied by alpha, top row first. Decoded anew each time, on
    /// any thread. Null when the file is missing or broken.
    /// </summary>
    public unsafe byte[]? Load()
    {
        var pixels = new byte[Width * Height * 4];
        fixed (byte* start = pixels)
            return Assets.LoadPage(this, start) ? pixels : null;
    }
}
