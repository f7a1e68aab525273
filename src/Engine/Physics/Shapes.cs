/*
 * Each collider turns its local size and offset into a cached world-space outline and bounds in
 * UpdateShape, which collision tests then read through Outline and CornerRadius. Setters only mark
 * the shape dirty, so the cached values stay old until UpdateShape runs again. A circle is one
 * point plus a radius, a box four corners.
 */
using System.Numerics;

namespace Emberwatch.Engine;

public sealed class CircleCollider : Collider
{
    private float _radius = 0.5f;
    private Vector2 _worldCenter;
    private float _worldRadius;

    /// <summary>In local space. If the object's x and y scales differ, the larger scale applies.</summary>
    public float Radius
    {
        get => _radius;
        set
        {
            _radius = value;
            MarkDirty();
        }
    }

    /// <summary>
    /// Wraps the field itself in a span of length 1, the length by which Geometry and the solvers
    /// recognize circles.
    /// </summary>
    internal override ReadOnlySpan<Vector2> Outline => new(in _worldCenter);

    internal override float CornerRadius => _worldRadius;

    protected override void UpdateShape(in Matrix3x2 world)
    {
        _worldCenter = Vector2.Transform(Offset, world);
        // Each matrix row is a transformed local axis, so its squared length is that axis's
        // squared scale. Scales 2 and 3 give max(4, 9) = 9, and radius 0.5 becomes 1.5.
        var squared = Math.Max(world.M11 * world.M11 + world.M12 * world.M12, world.M21 * world.M21 + world.M22 * world.M22);
        _worldRadius = Math.Abs(_radius) * MathF.Sqrt(squared);
        SetBounds(_worldCenter - new Vector2(_worldRadius), _worldCenter + new Vector2(_worldRadius));
    }
}

public sealed class BoxCollider : Collider
{
    private readonly Vector2[] _worldVertices = new Vector2[4];
    private Vector2 _size = Vector2.One;

    public Vector2 Size
    {
        get => _size;
        set
        {
            _size = value;
            MarkDirty();
        }
    }

    internal override ReadOnlySpan<Vector2> Outline => _worldVertices;

    protected override void UpdateShape(in Matrix3x2 world)
    {
        var half = _size / 2;
        // "with" binds tighter than "+", so only half's sign flips, not the offset's. Size (2, 1)
        // without offset gives (-1, -0.5), (1, -0.5), (1, 0.5), (-1, 0.5).
        ReadOnlySpan<Vector2> corners = [Offset - half, Offset + half with { Y = -half.Y }, Offset + half, Offset + half with { X = -half.X }];
        var (min, max) = TransformVertices(corners, _worldVertices, world);
        SetBounds(min, max);
    }

    /// <summary>Transforms vertices to world space. Keeps them counter-clockwise even if the object is mirrored.</summary>
    private static (Vector2 Min, Vector2 Max) TransformVertices(ReadOnlySpan<Vector2> points, Span<Vector2> worldVertices, in Matrix3x2 world)
    {
        var (min, max) = (new Vector2(float.MaxValue), new Vector2(float.MinValue));
        for (var i = 0; i < points.Length; i++)
        {
            worldVertices[i] = Vector2.Transform(points[i], world);
            min = Vector2.Min(min, worldVertices[i]);
            max = Vector2.Max(max, worldVertices[i]);
        }
        // Sums twice the signed area, negative for clockwise vertices. Geometry derives outward
        // normals from the vertex order, so without the reversal they would point inward.
        var area = 0f;
        for (var i = 0; i < worldVertices.Length; i++)
        {
            var (a, b) = (worldVertices[i], worldVertices[(i + 1) % worldVertices.Length]);
            area += a.X * b.Y - a.Y * b.X;
        }
        if (area < 0)
            worldVertices.Reverse();
        return (min, max);
    }
}
