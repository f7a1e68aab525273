using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Distances from the four edges of a drawing, in its units.</summary>
public readonly record struct Borders(float Left, float Top, float Right, float Bottom)
{
    public bool IsEmpty => this == default;
}

/// <summary>
/// A drawing, or one part of it, on a page of an atlas. All measures are units of the drawing with the origin at its
/// lower left corner and y upwards; only the part that is not empty lies on the page.
/// </summary>
public sealed class Sprite
{
    private string _name = "";
    private int _page;

    /// <summary>"atlas.sprite", for one part of a drawing "atlas.sprite/part".</summary>
    public required string Name { get => _name; init => _name = value; }

    /// <summary>The part of the name before the point; few sprites have a path of their own instead.</summary>
    public string Atlas => _name.IndexOf('.') is var point and >= 0 ? _name[..point] : "";

    /// <summary>Index into <see cref="Assets.Pages"/>.</summary>
    public required int Page { get => _page; init => _page = value; }

    /// <summary>The whole drawing, empty edges included.</summary>
    public required Vector2 Size { get; init; }

    /// <summary>The corners of what lies on the page: lower left and upper right.</summary>
    public required Vector2 Min { get; init; }
    public required Vector2 Max { get; init; }

    /// <summary>Texture coordinates of the same corners; <see cref="Top"/> is the smaller number.</summary>
    public required float Left { get; init; }
    public required float Top { get; init; }
    public required float Right { get; init; }
    public required float Bottom { get; init; }

    /// <summary>The point that a placed sprite turns around; the middle unless the drawing says otherwise.</summary>
    public required Vector2 Pivot { get; init; }

    /// <summary>The parts of a nine-slice that never stretch.</summary>
    public Borders Slice { get; init; }

    /// <summary>Where a bar's fill lies inside its frame.</summary>
    public Borders Fill { get; init; }

    /// <summary>How far a drawn figure moves the next one on; 0 for everything else.</summary>
    public float Advance { get; init; }

    public IReadOnlyDictionary<string, Vector2> Anchors { get; init; } = NoAnchors;

    internal static readonly IReadOnlyDictionary<string, Vector2> NoAnchors = new Dictionary<string, Vector2>();

    /// <summary>The same drawing under another name, or on a page that now has another number.</summary>
    internal Sprite As(string name, int page)
    {
        var copy = (Sprite)MemberwiseClone();
        (copy._name, copy._page) = (name, page);
        return copy;
    }

    public override string ToString() => Name;
}
