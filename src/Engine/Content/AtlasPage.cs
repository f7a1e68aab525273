namespace Emberwatch.Engine;

/// <summary>One texture full of sprites. Nothing is read before <see cref="Load"/>.</summary>
public sealed class AtlasPage
{
    public required int Id { get; init; }

    /// <summary>The folder of drawings it was made from.</summary>
    public required string Atlas { get; init; }

    public required int Width { get; init; }
    public required int Height { get; init; }

    /// <summary>The page tiles: its edges must repeat, and it holds a single sprite that fills it.</summary>
    public bool Repeats { get; init; }

    internal string File { get; init; } = "";

    /// <summary>
    /// Width x Height x 4 bytes, RGBA with the colours multiplied by alpha, top row first. Decoded anew each time, on
    /// any thread. Null when the file is missing or broken.
    /// </summary>
    public byte[]? Load() => Assets.LoadPage(this);
}
