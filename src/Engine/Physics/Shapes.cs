using System.Numerics;

namespace Emberwatch.Engine;

public sealed class CircleCollider : Collider
{
    private float _radius = 0.5f;
    private Vector2 _middle;
    private float _worldRadius;

    /// <summary>In local space. If the object's x and y scales differ, the larger one applies.</summary>
    public float Radius
    {
        get => _radius;
        set
        {
            _radius = value;
            MarkChanged();
        }
    }

    internal override ReadOnlySpan<Vector2> Outline => new(in _middle);

    internal override float Rounding => _worldRadius;

    protected override void Place(in Matrix3x2 world)
    {
        _middle = Vector2.Transform(Offset, world);
        var squared = Math.Max(world.M11 * world.M11 + world.M12 * world.M12, world.M21 * world.M21 + world.M22 * world.M22);
        _worldRadius = Math.Abs(_radius) * MathF.Sqrt(squared);
        SetBounds(_middle - new Vector2(_worldRadius), _middle + new Vector2(_worldRadius));
    }
}

public sealed class BoxCollider : Collider
{
    private readonly Vector2[] _corners = new Vector2[4];
    private Vector2 _size = Vector2.One;

    public Vector2 Size
    {
        get => _size;
        set
        {
            _size = value;
            MarkChanged();
        }
    }

    internal override ReadOnlySpan<Vector2> Outline => _corners;

    protected override void Place(in Matrix3x2 world)
    {
        var half = _size / 2;
        ReadOnlySpan<Vector2> corners = [Offset - half, Offset + half with { Y = -half.Y }, Offset + half, Offset + half with { X = -half.X }];
        var (min, max) = PolygonCollider.Place(corners, _corners, world);
        SetBounds(min, max);
    }
}

/// <summary>A convex polygon.</summary>
public sealed class PolygonCollider : Collider
{
    private Vector2[] _points = [];
    private Vector2[] _placed = [];
    private Vector2[] _moved = [];

    /// <summary>Vertices in local space, clockwise or counter-clockwise.</summary>
    public IReadOnlyList<Vector2> Points
    {
        get => _points;
        set
        {
            if (value.Count < 3)
                throw new ArgumentException($"The outline of '{Object?.Name}' has {value.Count} corners, it needs 3 or more.", nameof(value));
            _points = [.. value];
            _moved = new Vector2[_points.Length];
            _placed = new Vector2[_points.Length];
            MarkChanged();
        }
    }

    internal override ReadOnlySpan<Vector2> Outline => _placed;

    protected override void Place(in Matrix3x2 world)
    {
        for (var i = 0; i < _points.Length; i++)
            _moved[i] = _points[i] + Offset;
        var (min, max) = Place(_moved, _placed, world);
        SetBounds(min, max);
    }

    /// <summary>Transforms vertices to world space. Keeps them counter-clockwise even if the object is mirrored.</summary>
    internal static (Vector2 Min, Vector2 Max) Place(ReadOnlySpan<Vector2> points, Span<Vector2> placed, in Matrix3x2 world)
    {
        var (min, max) = (new Vector2(float.MaxValue), new Vector2(float.MinValue));
        for (var i = 0; i < points.Length; i++)
        {
            placed[i] = Vector2.Transform(points[i], world);
            min = Vector2.Min(min, placed[i]);
            max = Vector2.Max(max, placed[i]);
        }
        var area = 0f;
        for (var i = 0; i < placed.Length; i++)
        {
            var (a, b) = (placed[i], placed[(i + 1) % placed.Length]);
            area += a.X * b.Y - a.Y * b.X;
        }
        if (area < 0)
            placed.Reverse();
        return (min, max);
    }
}
