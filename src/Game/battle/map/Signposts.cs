using System.Numerics;

namespace HVT;

/// <summary>
/// Pathfinding for the guide arrow: Dijkstra's algorithm on the cells of the map. Prefers the map's path, but also
/// leads out of dead ends.
/// </summary>
public sealed class Signposts
{
    private const float BesideTheRoad = 3; // cost of a step off the path; on the path it is 1
    private const int Ahead = 8; // max. number of cells to look ahead
    private const float Shoulder = 0.3f; // half the width of the hero

    private static readonly (int X, int Y)[] s_steps = [(0, 1), (0, -1), (1, 0), (-1, 0), (1, 1), (1, -1), (-1, 1), (-1, -1)];

    private readonly Map _map;
    private readonly HashSet<Cell> _road = [];
    private readonly Dictionary<Cell, float> _left = []; // remaining cost to the goal from each cell
    private readonly PriorityQueue<Cell, float> _open = new();
    private Cell? _goal;

    public Signposts(Map map)
    {
        _map = map;
        foreach (var (from, to) in map.Nodes.Zip(map.Nodes.Skip(1)))
            for (var share = 0f; share <= 1; share += 0.125f)
            {
                var (x, y) = map.WorldToCell(Vector2.Lerp(from.position, to.position, share));
                _road.Add(new Cell(x, y));
                foreach (var step in s_steps)
                    _road.Add(new Cell(x + step.X, y + step.Y));
            }
    }

    /// <summary>Returns the next position to walk to in a straight line. This is the goal if it is near or unreachable.</summary>
    public Vector2 Next(Vector2 from, Vector2 goal)
    {
        var end = _map.WorldToCell(goal);
        if (end != _goal)
            Measure(end);
        var (next, cell) = (goal, _map.WorldToCell(from));
        for (var steps = 0; steps < Ahead; steps++)
        {
            if (Follow(cell) is not { } following)
                return goal;
            cell = following;
            var place = _map.CellCenter(cell);
            if (steps > 0 && !IsClear(from, place)) // don't check the first step: its cell is free, even if the hero would brush against a wall
                break;
            next = place;
        }
        return next;
    }

    /// <summary>Returns the next cell toward the goal. Null at the goal, or if it can't be reached.</summary>
    private Cell? Follow(Cell cell)
    {
        Cell? best = null;
        var least = _left.GetValueOrDefault(cell, float.MaxValue);
        foreach (var step in s_steps)
            if (Step(cell, step) is { } next && _left.TryGetValue(next, out var left) && left < least)
                (best, least) = (next, left);
        return best;
    }

    private void Measure(Cell goal)
    {
        _goal = goal;
        _left.Clear();
        _left[goal] = 0;
        _open.Enqueue(goal, 0);
        while (_open.TryDequeue(out var cell, out var left))
        {
            if (left > _left[cell])
                continue;
            foreach (var step in s_steps)
            {
                if (Step(cell, step) is not { } next)
                    continue;
                var way = left + (step.X != 0 && step.Y != 0 ? 1.4f : 1) * (_road.Contains(next) ? 1 : BesideTheRoad);
                if (way >= _left.GetValueOrDefault(next, float.MaxValue))
                    continue;
                _left[next] = way;
                _open.Enqueue(next, way);
            }
        }
    }

    /// <summary>Returns the adjacent cell, or null if it is a wall or the diagonal step would cut a corner.</summary>
    private Cell? Step(Cell from, (int X, int Y) step) =>
        IsFloor(new Cell(from.X + step.X, from.Y + step.Y)) && IsFloor(new Cell(from.X + step.X, from.Y)) && IsFloor(new Cell(from.X, from.Y + step.Y))
            ? new Cell(from.X + step.X, from.Y + step.Y)
            : null;

    /// <summary>Also true for closed gates, because they open later.</summary>
    private bool IsFloor(Cell cell) => _map.GetTileType(cell) is not (ETileType.None or ETileType.Wall);

    private bool IsClear(Vector2 from, Vector2 to)
    {
        var way = to - from;
        var side = Vector2.Normalize(new Vector2(-way.Y, way.X)) * Shoulder;
        var steps = (int)(way.Length() * 3) + 1;
        for (var i = 1; i <= steps; i++)
        {
            var place = from + way * i / steps;
            if (!IsFloor(_map.WorldToCell(place + side)) || !IsFloor(_map.WorldToCell(place - side)))
                return false;
        }
        return true;
    }
}
