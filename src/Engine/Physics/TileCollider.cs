using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Solid tiles as a single collider without inner edges, so that bodies slide along a wall without getting caught
/// between two tiles. Moves and scales with its object but doesn't rotate.
/// </summary>
public sealed class TileCollider : Collider
{
    private static readonly (int X, int Y)[] s_sides = [(1, 0), (0, 1), (-1, 0), (0, -1)];

    private bool[] _solid = [];
    private Cell _first;
    private int _width, _height;
    private Vector2 _cellSize = Vector2.One;
    private Vector2 _origin, _cell;

    /// <param name="first">The lower left cell.</param>
    /// <param name="solid">Row by row, from bottom to top.</param>
    public void SetCells(Cell first, int width, int height, bool[] solid, Vector2 cellSize)
    {
        if (solid.Length != width * height)
            throw new ArgumentException($"{solid.Length} cells don't fill {width} x {height}.", nameof(solid));
        (_first, _width, _height, _solid, _cellSize) = (first, width, height, solid, cellSize);
        MarkChanged();
    }

    public bool IsSolid(int x, int y)
    {
        var (column, row) = (x - _first.X, y - _first.Y);
        return (uint)column < (uint)_width && (uint)row < (uint)_height && _solid[row * _width + column];
    }

    internal bool IsNear(Vector2 min, Vector2 max)
    {
        var (left, bottom, right, top) = CellsAround([min, max], 0);
        for (var y = bottom; y <= top; y++)
            for (var x = left; x <= right; x++)
                if (IsSolid(x, y))
                    return true;
        return false;
    }

    internal override ReadOnlySpan<Vector2> Outline => throw new NotSupportedException("Tiles have no outline to query with.");

    protected override void Place(in Matrix3x2 world)
    {
        _origin = world.Translation;
        _cell = _cellSize * new Vector2(new Vector2(world.M11, world.M12).Length(), new Vector2(world.M21, world.M22).Length());
        var min = Corner(_first.X, _first.Y);
        SetBounds(min, min + new Vector2(_width, _height) * _cell);
    }

    internal override bool Touches(ReadOnlySpan<Vector2> outline, float rounding)
    {
        var (left, bottom, right, top) = CellsAround(outline, rounding);
        Span<Vector2> square = stackalloc Vector2[4];
        for (var y = bottom; y <= top; y++)
            for (var x = left; x <= right; x++)
                if (IsSolid(x, y) && Geometry.Separation(outline, Square(x, y, square), out _) < rounding)
                    return true;
        return false;
    }

    internal override bool PushesOut(ReadOnlySpan<Vector2> outline, float rounding, out Vector2 normal, out float depth)
    {
        (normal, depth) = (Vector2.UnitY, 0);
        var (left, bottom, right, top) = CellsAround(outline, rounding);
        Span<Vector2> square = stackalloc Vector2[4];
        for (var y = bottom; y <= top; y++)
            for (var x = left; x <= right; x++)
            {
                if (!IsSolid(x, y))
                    continue;
                var here = rounding - Geometry.Separation(outline, Square(x, y, square), out var away);
                if (here <= depth || Covered(x, y, away))
                    continue;
                (normal, depth) = (away, here);
            }
        // A circle whose center is inside a wall leaves through the nearest free cell, however thick the wall is.
        return outline.Length == 1 && IsSolid(CellOf(outline[0], 0), CellOf(outline[0], 1)) && FindsWayOut(outline[0], rounding, out normal, out depth) || depth > 0;
    }

    internal override bool Cast(Vector2 from, float radius, Vector2 direction, float distance, out float at, out Vector2 normal)
    {
        (at, normal) = (distance, -direction);
        if (IsSolid(CellOf(from, 0), CellOf(from, 1)))
        {
            at = 0;
            return FindsWayOut(from, radius, out normal, out _) && Vector2.Dot(direction, normal) < 0;
        }
        var to = from + direction * distance;
        var (left, bottom, right, top) = CellsAround([from, to], radius);
        var hit = false;
        for (var y = bottom; y <= top; y++)
            for (var x = left; x <= right; x++)
                if (IsSolid(x, y))
                    hit |= CastToCell(x, y, from, radius, direction, ref at, ref normal);
        return hit;
    }

    /// <summary>Casts a circle against the sides and corners of a cell, except those covered by neighboring cells.</summary>
    private bool CastToCell(int x, int y, Vector2 from, float radius, Vector2 direction, ref float at, ref Vector2 normal)
    {
        var hit = false;
        Span<Vector2> square = stackalloc Vector2[4];
        Square(x, y, square);
        for (var i = 0; i < 4; i++)
        {
            var (right, up) = s_sides[i];
            var outward = new Vector2(right, up);
            // Sides are in the order right, top, left, bottom; corners start at the lower left.
            var (start, end) = (square[(i + 1) % 4], square[(i + 2) % 4]);
            if (IsSolid(x + right, y + up))
                continue;
            if (Vector2.Dot(direction, outward) < 0)
            {
                var gap = Vector2.Dot(from - start, outward);
                var along = Vector2.Dot(from - start, end - start) / (end - start).LengthSquared();
                if (gap >= 0 && gap < radius && along is >= 0 and <= 1)
                {
                    (at, normal) = (0, outward);
                    return true;
                }
                hit |= Geometry.CastToEdge(from, direction, start, end, radius, ref at, ref normal);
            }
            var (nextRight, nextUp) = s_sides[(i + 1) % 4];
            if (radius <= 0 || IsSolid(x + nextRight, y + nextUp))
                continue;
            var away = from - end;
            var nextOutward = new Vector2(nextRight, nextUp);
            var begins = away.LengthSquared() < radius * radius;
            if (begins && Vector2.Dot(away, outward) >= 0 && Vector2.Dot(away, nextOutward) >= 0 && Vector2.Dot(direction, away) < 0)
            {
                (at, normal) = (0, Vector2.Normalize(away));
                return true;
            }
            var (time, turned) = (at, normal);
            if (begins || !Geometry.CastToPoint(from, direction, end, radius, ref time, ref turned)
                || Vector2.Dot(turned, outward) < 0 || Vector2.Dot(turned, nextOutward) < 0)
                continue;
            (at, normal) = (time, turned);
            hit = true;
        }
        return hit;
    }

    private bool FindsWayOut(Vector2 place, float radius, out Vector2 normal, out float depth)
    {
        (normal, depth) = (Vector2.UnitY, 0);
        var (x, y) = (CellOf(place, 0), CellOf(place, 1));
        var nearest = float.MaxValue;
        for (var ring = 1; ring <= Math.Max(_width, _height) && (ring - 1) * Math.Min(_cell.X, _cell.Y) < nearest; ring++)
            for (var row = -ring; row <= ring; row++)
                for (var column = -ring; column <= ring; column += Math.Abs(row) == ring ? 1 : ring * 2)
                {
                    if (IsSolid(x + column, y + row))
                        continue;
                    var corner = Corner(x + column, y + row);
                    var way = Vector2.Clamp(place, corner, corner + _cell) - place;
                    var length = way.Length();
                    if (length >= nearest)
                        continue;
                    nearest = length;
                    normal = length > Geometry.Tiny ? way / length : Vector2.Normalize(new Vector2(column, row));
                }
        depth = nearest + radius;
        return nearest < float.MaxValue;
    }

    /// <summary>Whether the normal points into a solid neighboring cell and is therefore no way out.</summary>
    private bool Covered(int x, int y, Vector2 normal)
    {
        const float slant = 1e-3f;
        return normal.X > slant && IsSolid(x + 1, y) || normal.X < -slant && IsSolid(x - 1, y)
            || normal.Y > slant && IsSolid(x, y + 1) || normal.Y < -slant && IsSolid(x, y - 1);
    }

    private (int Left, int Bottom, int Right, int Top) CellsAround(ReadOnlySpan<Vector2> points, float reach)
    {
        var (min, max) = (points[0], points[0]);
        foreach (var point in points)
            (min, max) = (Vector2.Min(min, point), Vector2.Max(max, point));
        (min, max) = (min - new Vector2(reach), max + new Vector2(reach));
        return (Math.Max(CellOf(min, 0), _first.X), Math.Max(CellOf(min, 1), _first.Y),
            Math.Min(CellOf(max, 0), _first.X + _width - 1), Math.Min(CellOf(max, 1), _first.Y + _height - 1));
    }

    private int CellOf(Vector2 place, int axis) => (int)MathF.Floor((place[axis] - _origin[axis]) / _cell[axis]);

    private Vector2 Corner(int x, int y) => _origin + new Vector2(x, y) * _cell;

    private Span<Vector2> Square(int x, int y, Span<Vector2> corners)
    {
        var min = Corner(x, y);
        var max = min + _cell;
        corners[0] = min;
        corners[1] = new Vector2(max.X, min.Y);
        corners[2] = max;
        corners[3] = new Vector2(min.X, max.Y);
        return corners;
    }
}
