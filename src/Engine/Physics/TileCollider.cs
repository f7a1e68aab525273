using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Solid tiles as a single collider without inner edges, so that bodies slide along a wall without getting caught
/// between two tiles. Moves and scales with its object but doesn't rotate.
/// </summary>
public sealed class TileCollider : Collider
{
    private static readonly (int X, int Y)[] s_sideDirections = [(1, 0), (0, 1), (-1, 0), (0, -1)];

    private bool[] _solidCells = [];
    private Cell _firstCell;
    private int _width, _height;
    private Vector2 _cellSize = Vector2.One;
    private Vector2 _worldOrigin, _worldCellSize;

    /// <param name="first">The lower left cell.</param>
    /// <param name="solidCells">Row by row, from bottom to top.</param>
    public void SetCells(Cell first, int width, int height, bool[] solidCells, Vector2 cellSize)
    {
        if (solidCells.Length != width * height)
            throw new ArgumentException($"Expected {width} x {height} cells, but got {solidCells.Length}.", nameof(solidCells));
        (_firstCell, _width, _height, _solidCells, _cellSize) = (first, width, height, solidCells, cellSize);
        MarkDirty();
    }

    public bool IsSolid(int x, int y)
    {
        var (column, row) = (x - _firstCell.X, y - _firstCell.Y);
        return (uint)column < (uint)_width && (uint)row < (uint)_height && _solidCells[row * _width + column];
    }

    internal bool OverlapsSolidCell(Vector2 min, Vector2 max)
    {
        var (left, bottom, right, top) = GetCellRange([min, max], 0);
        for (var y = bottom; y <= top; y++)
            for (var x = left; x <= right; x++)
                if (IsSolid(x, y))
                    return true;
        return false;
    }

    internal override ReadOnlySpan<Vector2> Outline => throw new NotSupportedException("A tile collider has no outline, so it can't be the shape of a query.");

    protected override void UpdateShape(in Matrix3x2 world)
    {
        _worldOrigin = world.Translation;
        _worldCellSize = _cellSize * new Vector2(new Vector2(world.M11, world.M12).Length(), new Vector2(world.M21, world.M22).Length());
        var min = GetCellCorner(_firstCell.X, _firstCell.Y);
        SetBounds(min, min + new Vector2(_width, _height) * _worldCellSize);
    }

    internal override bool Overlaps(ReadOnlySpan<Vector2> outline, float cornerRadius)
    {
        var (left, bottom, right, top) = GetCellRange(outline, cornerRadius);
        Span<Vector2> square = stackalloc Vector2[4];
        for (var y = bottom; y <= top; y++)
            for (var x = left; x <= right; x++)
                if (IsSolid(x, y) && Geometry.GetSeparation(outline, GetCellOutline(x, y, square), out _) < cornerRadius)
                    return true;
        return false;
    }

    internal override bool TryGetPenetration(ReadOnlySpan<Vector2> outline, float cornerRadius, out Vector2 normal, out float depth)
    {
        (normal, depth) = (Vector2.UnitY, 0);
        var (left, bottom, right, top) = GetCellRange(outline, cornerRadius);
        Span<Vector2> square = stackalloc Vector2[4];
        for (var y = bottom; y <= top; y++)
            for (var x = left; x <= right; x++)
            {
                if (!IsSolid(x, y))
                    continue;
                var cellDepth = cornerRadius - Geometry.GetSeparation(outline, GetCellOutline(x, y, square), out var cellNormal);
                if (cellDepth <= depth || IsSideCovered(x, y, cellNormal))
                    continue;
                (normal, depth) = (cellNormal, cellDepth);
            }
        // If the center of a circle is inside a solid cell, move the circle to the nearest free cell, however thick the wall is.
        return outline.Length == 1 && IsSolid(GetCellCoordinate(outline[0], 0), GetCellCoordinate(outline[0], 1)) && TryFindExit(outline[0], cornerRadius, out normal, out depth) || depth > 0;
    }

    internal override bool CircleCast(Vector2 from, float radius, Vector2 direction, float distance, out float hitDistance, out Vector2 normal)
    {
        (hitDistance, normal) = (distance, -direction);
        if (IsSolid(GetCellCoordinate(from, 0), GetCellCoordinate(from, 1)))
        {
            hitDistance = 0;
            return TryFindExit(from, radius, out normal, out _) && Vector2.Dot(direction, normal) < 0;
        }
        var to = from + direction * distance;
        var (left, bottom, right, top) = GetCellRange([from, to], radius);
        var hit = false;
        for (var y = bottom; y <= top; y++)
            for (var x = left; x <= right; x++)
                if (IsSolid(x, y))
                    hit |= CircleCastAgainstCell(x, y, from, radius, direction, ref hitDistance, ref normal);
        return hit;
    }

    /// <summary>Casts a circle against the sides and corners of a cell, except those covered by neighboring cells.</summary>
    private bool CircleCastAgainstCell(int x, int y, Vector2 from, float radius, Vector2 direction, ref float hitDistance, ref Vector2 normal)
    {
        var hit = false;
        Span<Vector2> square = stackalloc Vector2[4];
        GetCellOutline(x, y, square);
        for (var i = 0; i < 4; i++)
        {
            var (right, up) = s_sideDirections[i];
            var outward = new Vector2(right, up);
            // Side i goes from corner i + 1 to corner i + 2: sides start at the right, corners at the lower left.
            var (start, end) = (square[(i + 1) % 4], square[(i + 2) % 4]);
            if (IsSolid(x + right, y + up))
                continue;
            if (Vector2.Dot(direction, outward) < 0)
            {
                var gap = Vector2.Dot(from - start, outward);
                var along = Vector2.Dot(from - start, end - start) / (end - start).LengthSquared();
                if (gap >= 0 && gap < radius && along is >= 0 and <= 1)
                {
                    (hitDistance, normal) = (0, outward);
                    return true;
                }
                hit |= Geometry.CircleCastAgainstEdge(from, direction, start, end, radius, ref hitDistance, ref normal);
            }
            var (nextRight, nextUp) = s_sideDirections[(i + 1) % 4];
            if (radius <= 0 || IsSolid(x + nextRight, y + nextUp))
                continue;
            var away = from - end;
            var nextOutward = new Vector2(nextRight, nextUp);
            var startsInside = away.LengthSquared() < radius * radius;
            if (startsInside && Vector2.Dot(away, outward) >= 0 && Vector2.Dot(away, nextOutward) >= 0 && Vector2.Dot(direction, away) < 0)
            {
                (hitDistance, normal) = (0, Vector2.Normalize(away));
                return true;
            }
            var (time, cornerNormal) = (hitDistance, normal);
            if (startsInside || !Geometry.CircleCastAgainstPoint(from, direction, end, radius, ref time, ref cornerNormal)
                || Vector2.Dot(cornerNormal, outward) < 0 || Vector2.Dot(cornerNormal, nextOutward) < 0)
                continue;
            (hitDistance, normal) = (time, cornerNormal);
            hit = true;
        }
        return hit;
    }

    /// <summary>Finds the direction and distance from a position inside a wall to the nearest free cell.</summary>
    private bool TryFindExit(Vector2 position, float radius, out Vector2 normal, out float depth)
    {
        (normal, depth) = (Vector2.UnitY, 0);
        var (x, y) = (GetCellCoordinate(position, 0), GetCellCoordinate(position, 1));
        var nearest = float.MaxValue;
        for (var ring = 1; ring <= Math.Max(_width, _height) && (ring - 1) * Math.Min(_worldCellSize.X, _worldCellSize.Y) < nearest; ring++)
            for (var row = -ring; row <= ring; row++)
                for (var column = -ring; column <= ring; column += Math.Abs(row) == ring ? 1 : ring * 2)
                {
                    if (IsSolid(x + column, y + row))
                        continue;
                    var corner = GetCellCorner(x + column, y + row);
                    var offset = Vector2.Clamp(position, corner, corner + _worldCellSize) - position;
                    var length = offset.Length();
                    if (length >= nearest)
                        continue;
                    nearest = length;
                    normal = length > Geometry.Epsilon ? offset / length : Vector2.Normalize(new Vector2(column, row));
                }
        depth = nearest + radius;
        return nearest < float.MaxValue;
    }

    /// <summary>Whether the normal points into a solid neighboring cell, so that it doesn't lead out of the wall.</summary>
    private bool IsSideCovered(int x, int y, Vector2 normal)
    {
        const float slant = 1e-3f;
        return normal.X > slant && IsSolid(x + 1, y) || normal.X < -slant && IsSolid(x - 1, y)
            || normal.Y > slant && IsSolid(x, y + 1) || normal.Y < -slant && IsSolid(x, y - 1);
    }

    private (int Left, int Bottom, int Right, int Top) GetCellRange(ReadOnlySpan<Vector2> points, float radius)
    {
        var (min, max) = (points[0], points[0]);
        foreach (var point in points)
            (min, max) = (Vector2.Min(min, point), Vector2.Max(max, point));
        (min, max) = (min - new Vector2(radius), max + new Vector2(radius));
        return (Math.Max(GetCellCoordinate(min, 0), _firstCell.X), Math.Max(GetCellCoordinate(min, 1), _firstCell.Y),
            Math.Min(GetCellCoordinate(max, 0), _firstCell.X + _width - 1), Math.Min(GetCellCoordinate(max, 1), _firstCell.Y + _height - 1));
    }

    private int GetCellCoordinate(Vector2 position, int axis) => (int)MathF.Floor((position[axis] - _worldOrigin[axis]) / _worldCellSize[axis]);

    private Vector2 GetCellCorner(int x, int y) => _worldOrigin + new Vector2(x, y) * _worldCellSize;

    private Span<Vector2> GetCellOutline(int x, int y, Span<Vector2> corners)
    {
        var min = GetCellCorner(x, y);
        var max = min + _worldCellSize;
        corners[0] = min;
        corners[1] = new Vector2(max.X, min.Y);
        corners[2] = max;
        corners[3] = new Vector2(min.X, max.Y);
        return corners;
    }
}
