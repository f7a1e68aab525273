/*
 * Reads the files of one map and answers questions about cells, reachability and free space for
 * the map tests. The constructor parses the grid and the JSON once and rejects a grid that is too
 * small, so the later queries can index the rows without further checks. Cell lookups go through
 * GetCellCode, which reports '0' for anything outside of the bounds; the searches and free-space
 * checks rely on that. Cells are integer pairs, and a point belongs to the cell that its floored
 * coordinates name.
 */
using System.Numerics;
using System.Text.Json;

namespace Emberwatch.ContentBuilder.Tests.Maps;

/// <summary>The source files of a map: a grid of cells, and the objects on it.</summary>
internal sealed class MapFiles
{
    /// <summary>Codes of floor cells.</summary>
    public const string FloorCodes = "123456";
    private static readonly (int X, int Y)[] NeighborOffsets = [(1, 0), (-1, 0), (0, 1), (0, -1)];

    private readonly string[] _rows;
    private readonly List<(Vector2 Center, float Radius)> _obstacles;

    public MapFiles(string name)
    {
        string Read(string suffix) => File.ReadAllText(Path.Combine(GameContent.Folder, "maps", name, $"{name}_{suffix}"));
        var lines = Read("area.txt").Split('\n');
        (Left, Right, Bottom, Top) = (int.Parse(lines[0]), int.Parse(lines[1]), int.Parse(lines[2]), int.Parse(lines[3]));
        // The bounds are inclusive, hence the extra 1: Bottom -2 and Top 3 give six rows. Lines
        // after the grid are ignored.
        _rows = [.. lines.Skip(4).Take(1 + Top - Bottom)];
        // Lines are split at '\n' only, so a grid row that ends in '\r' fails the digit check.
        // Rows may be longer than the bounds, but not shorter.
        if (_rows.Length <= Top - Bottom || _rows.Any(row => row.Length <= Right - Left || row.Any(cell => !char.IsAsciiDigit(cell))))
            throw new FormatException("The grid does not match its bounds.");

        Nodes = [.. JsonDocument.Parse(Read("node.json")).RootElement.EnumerateArray().Select(node => (node.GetProperty("x").GetInt32(), node.GetProperty("y").GetInt32()))];
        Scene = JsonDocument.Parse(Read("tilemap.json")).RootElement;
        Data = JsonDocument.Parse(Read("data.json")).RootElement;
        _obstacles = [.. GetList("props").Where(prop => prop.TryGetProperty("solid", out var isSolid) && isSolid.GetBoolean()).Select(prop => (GetPoint(prop, "position"), prop.GetProperty("radius").GetSingle()))];
    }

    public int Left { get; }
    public int Right { get; }
    public int Bottom { get; }
    public int Top { get; }
    public List<(int X, int Y)> Nodes { get; }
    public JsonElement Scene { get; }
    public JsonElement Data { get; }

    public IEnumerable<JsonElement> GetList(string name) => Scene.GetProperty(name).EnumerateArray();

    public static Vector2 GetPoint(JsonElement item, string name) => new(item.GetProperty(name)[0].GetSingle(), item.GetProperty(name)[1].GetSingle());

    /// <summary>
    /// The first row of the file is the top of the map, so y is flipped: y = Top reads row 0.
    /// </summary>
    public char GetCellCode(int x, int y) => x >= Left && x <= Right && y >= Bottom && y <= Top ? _rows[Top - y][x - Left] : '0';

    /// <summary>
    /// Floor is needed because a plain cast rounds towards zero: -0.5 would land in cell 0 instead
    /// of -1.
    /// </summary>
    public char GetCellCode(Vector2 point) => GetCellCode((int)MathF.Floor(point.X), (int)MathF.Floor(point.Y));

    public HashSet<(int X, int Y)> FindCells(string codes) =>
        [.. from y in Enumerable.Range(Bottom, Top - Bottom + 1) from x in Enumerable.Range(Left, Right - Left + 1) where codes.Contains(GetCellCode(x, y)) select (x, y)];

    public static IEnumerable<(int X, int Y)> GetNeighbors((int X, int Y) cell) => NeighborOffsets.Select(offset => (cell.X + offset.X, cell.Y + offset.Y));

    /// <summary>All cells that can be reached from the start by walking only on cells with the given codes.</summary>
    public HashSet<(int X, int Y)> FindReachableCells((int X, int Y) start, string codes, int margin = 0)
    {
        // The start is part of the result whatever its own code is, so callers must check that
        // cell themselves.
        HashSet<(int X, int Y)> seen = [start];
        var queue = new Queue<(int X, int Y)>(seen);
        // Seen.Add fails for known cells, so a cell is queued only once. The margin keeps a search
        // for '0' finite, since '0' goes on forever outside of the grid.
        while (queue.TryDequeue(out var cell))
            foreach (var next in GetNeighbors(cell))
                if (next.X >= Left - margin && next.X <= Right + margin && next.Y >= Bottom - margin && next.Y <= Top + margin && codes.Contains(GetCellCode(next.X, next.Y)) && seen.Add(next))
                    queue.Enqueue(next);
        return seen;
    }

    /// <summary>Whether there are no walls and no solid objects within the radius around a point.</summary>
    public bool IsFree(Vector2 point, float radius)
    {
        // Samples the circle in steps of half a cell. Radius 1 tests the offsets -1, -0.5, 0, 0.5
        // and 1 on both axes, without the corners of that square.
        for (var dx = -radius; dx <= radius; dx += 0.5f)
            for (var dy = -radius; dy <= radius; dy += 0.5f)
                if (dx * dx + dy * dy <= radius * radius && !FloorCodes.Contains(GetCellCode(point + new Vector2(dx, dy))))
                    return false;
        return GetClearance(point) > radius;
    }

    /// <summary>Distance from a point to the nearest solid object.</summary>
    public float GetClearance(Vector2 point) => _obstacles.Select(obstacle => Vector2.Distance(point, obstacle.Center) - obstacle.Radius).DefaultIfEmpty(float.MaxValue).Min();
}
