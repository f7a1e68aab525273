using System.Numerics;

namespace HVT;

/// <summary>
/// Places decoration on the walls, but only where it doesn't overlap a floor. The same seed gives the same result, so
/// the order of the random numbers must not change.
/// </summary>
public sealed class MapWallGenerator(char[,] area, MapResourceData data)
{
    /// <summary>Which part of a cell is solid.</summary>
    public enum EWallType
    {
        NotWall = 0,
        Diagonal_LeftUp = 1, // empty at the upper left, solid at the lower right; the other diagonals accordingly
        Diagonal_LeftDown = 2,
        Diagonal_RightUp = 3,
        Diagonal_RightDown = 4,
        Full_Outline = 5, // solid cell at the edge of a wall: at least one neighbor isn't a wall
        Full = 6, // solid cell inside a wall: all four neighbors are walls
    }

    /// <param name="Cell">Index into the map's cells.</param>
    /// <param name="Position">Position in the cell, 0 to 1.</param>
    public readonly record struct Decoration(Cell Cell, Vector2 Position, int ObjectIndex, float Scale, bool Flip);

    private static readonly EWallType[] s_diagonals =
        [EWallType.Diagonal_LeftUp, EWallType.Diagonal_RightUp, EWallType.Diagonal_RightDown, EWallType.Diagonal_LeftDown];

    private readonly int _width = area.GetLength(0);
    private readonly int _height = area.GetLength(1);
    private readonly EWallType[,] _wallTypes = new EWallType[area.GetLength(0), area.GetLength(1)];

    public List<Decoration> GenerateWallObjects()
    {
        var decorations = new List<Decoration>();
        if (data.wallObjects.Count == 0)
            return decorations;
        for (var y = _height - 1; y >= 0; y--)
            for (var x = 0; x < _width; x++)
                _wallTypes[x, y] = DetermineWallType(x, y);

        var random = new Random(data.seed);
        for (var y = _height - 1; y >= 0; y--)
            for (var x = 0; x < _width; x++)
            {
                if (_wallTypes[x, y] == EWallType.NotWall)
                    continue;
                var averageCount = IsEdge(x, y) ? data.dencity_edge : data.dencity;
                var count = (int)averageCount;
                if (random.NextSingle() <= averageCount - count)
                    count++;
                for (; count > 0; count--)
                {
                    var place = new Vector2(random.NextSingle(), random.NextSingle());
                    if (!CalcWallObjectPossible(x, y, place.X, place.Y))
                        continue;
                    var objectIndex = random.Next(data.wallObjects.Count);
                    var scale = data.minScale + random.NextSingle() * (data.maxScale - data.minScale);
                    decorations.Add(new Decoration(new Cell(x, y), place, objectIndex, scale, random.Next(2) == 0));
                }
            }
        return decorations;
    }

    private bool IsWall(int x, int y) => (uint)x < (uint)_width && (uint)y < (uint)_height && area[x, y] == (char)ETileType.Wall;

    private EWallType DetermineWallType(int x, int y)
    {
        if (!IsWall(x, y))
            return EWallType.NotWall;
        ReadOnlySpan<bool> walls = [IsWall(x + 1, y), IsWall(x, y - 1), IsWall(x - 1, y), IsWall(x, y + 1)];
        for (var i = 0; i < 4; i++)
            if (walls[i] && walls[(i + 1) % 4] && !walls[(i + 2) % 4] && !walls[(i + 3) % 4])
                return s_diagonals[i];
        return walls[0] && walls[1] && walls[2] && walls[3] ? EWallType.Full : EWallType.Full_Outline;
    }

    public EWallType GetWallType(int x, int y) => (uint)x < (uint)_width && (uint)y < (uint)_height ? _wallTypes[x, y] : EWallType.NotWall;

    /// <summary>Whether the point (u, v) of a cell is solid. Always true outside the map.</summary>
    public bool IsPossible(int x, int y, float u, float v)
    {
        if ((uint)x >= (uint)_width || (uint)y >= (uint)_height)
            return true;
        return _wallTypes[x, y] switch
        {
            EWallType.NotWall => false,
            EWallType.Diagonal_LeftUp => v < u,
            EWallType.Diagonal_LeftDown => v > 1 - u,
            EWallType.Diagonal_RightUp => v < 1 - u,
            EWallType.Diagonal_RightDown => u < v,
            _ => true,
        };
    }

    /// <summary>Whether the cell is at the edge of a wall, or so close that its decoration could reach the edge.</summary>
    public bool IsEdge(int x, int y) =>
        GetWallType(x, y) != EWallType.Full
        || (data.offset_top + 0.5f > 1 && GetWallType(x, y + 1) != EWallType.Full)
        || (0.5f - data.offset_bottom < 0 && GetWallType(x, y - 1) != EWallType.Full)
        || (data.offset_side + 0.5f > 1 && GetWallType(x + 1, y) != EWallType.Full)
        || (0.5f - data.offset_side < 0 && GetWallType(x - 1, y) != EWallType.Full);

    public bool CalcWallObjectPossible(int x, int y, float u, float v)
    {
        var (top, bottom, side) = (data.offset_top, data.offset_bottom, data.offset_side);
        var inside = GetWallType(x, y) switch
        {
            EWallType.NotWall => false,
            EWallType.Diagonal_LeftUp => IsPossible(x, y, u - side, v) && IsPossible(x, y, u, v + top),
            EWallType.Diagonal_LeftDown => IsPossible(x, y, u - side, v) && IsPossible(x, y, u, v - bottom),
            // v + bottom should be v + top, but a fix would change the decoration of existing maps.
            EWallType.Diagonal_RightUp => IsPossible(x, y, u + side, v) && IsPossible(x, y, u, v + bottom),
            EWallType.Diagonal_RightDown => IsPossible(x, y, u + side, v) && IsPossible(x, y, u, v - bottom),
            _ => true,
        };
        return inside
            && (v + top <= 1 || IsPossible(x, y + 1, u, (v + top) % 1))
            && (u + side <= 1 || IsPossible(x + 1, y, (u + side) % 1, v))
            && (u - side >= 0 || IsPossible(x - 1, y, (u - side + 1) % 1, v))
            && (v - bottom >= 0 || IsPossible(x, y - 1, u, (v - bottom + 1) % 1));
    }
}
