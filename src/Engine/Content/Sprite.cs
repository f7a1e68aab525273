using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Distances from the four edges of a rectangle.</summary>
public readonly record struct Borders(float Left, float Top, float Right, float Bottom)
{
    public bool IsEmpty => this == default;
}

/// <summary>
/// A drawing or one part of it, on a texture page. Coordinates are in units of the drawing; the origin is its lower left
/// corner, y points up. The page contains the sprite without its transparent edges.
/// </summary>
public sealed class Sprite
{
    private string _name = "";
    private int _pageIndex;

    /// <summary>"atlas.sprite", or "atlas.sprite/part" for a part of an animated drawing.</summary>
    public required string Name { get => _name; init => _name = value; }

    /// <summary>The part of the name before the dot. Empty for the few sprites whose name is a path.</summary>
    public string AtlasName => _name.IndexOf('.') is var point and >= 0 ? _name[..point] : "";

    /// <summary>Index into <see cref="Assets.Pages"/>.</summary>
    public required int PageIndex { get => _pageIndex; init => _pageIndex = value; }

    /// <summary>Size of the whole drawing, including transparent edges.</summary>
    public required Vector2 Size { get; init; }

    /// <summary>Lower left and upper right corner of the visible area. Only this area is stored on the texture page.</summary>
    public required Vector2 Min { get; init; }
    public required Vector2 Max { get; init; }

    /// <summary>Texture coordinates. Y points down: <see cref="TextureTop"/> is less than <see cref="TextureBottom"/>.</summary>
    public required float TextureLeft { get; init; }
    public required float TextureTop { get; init; }
    public required float TextureRight { get; init; }
    public required float TextureBottom { get; init; }

    /// <summary>The point that the sprite rotates around: its center, unless the drawing defines another point.</summary>
    public required Vector2 Pivot { get; init; }

    /// <summary>Borders of a nine-slice sprite, which are not stretched.</summary>
    public Borders SliceBorders { get; init; }

    /// <summary>
    /// Only for the frames of progress bars: distances from the edges of the frame to the area that the bar can fill.
    /// </summary>
    public Borders FillBorders { get; init; }

    /// <summary>Only for the characters of bitmap fonts: distance to the next character. Otherwise 0.</summary>
    public float AdvanceWidth { get; init; }

    public IReadOnlyDictionary<string, Vector2> Anchors { get; init; } = NoAnchors;

    internal static readonly IReadOnlyDictionary<string, Vector2> NoAnchors = new Dictionary<string, Vector2>();

    internal Sprite CopyWith(string name, int pageIndex)
    {
        var copy = (Sprite)MemberwiseClone();
        (copy._name, copy._pageIndex) = (name, pageIndex);
        return copy;
    }

    public override string ToString() => Name;
}
