using System.Numerics;

namespace HVT;

/// <summary>Knows the way to one place from wherever one stands: out of every dead corner, then along the map's road.</summary>
public sealed class Signposts
{
    private const float BesideTheRoad = 3; // a step there is worth so many on the road
    private const int Ahead = 8; // steps that are looked over
    private const float Shoulder = 0.3f; // half as wide as who walks there

    private static readonly (int X, int Y)[] s_steps = [(0, 1), (0, -1), (1, 0), (-1, 0), (1, 1), (1, -1), (-1, 1), (-1, -1)];

    private readonly Map _map;
    private readonly HashSet<Cell> _road = [];
    private readonly Dictionary<Cell, float> _left = []; // from each cell that leads to the goal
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

    /// <summary>A place on the way that can be walked to in a straight line. The goal itself when it is near, or no way leads there.</summary>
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
            if (steps > 0 && !IsClear(from, place)) // the first one is, but for a shoulder at the wall
                break;
            next = place;
        }
        return next;
    }

    /// <summary>Null: there, or lost.</summary>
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

    /// <summary>Null: a wall is there, or a corner of one between both cells.</summary>
    private Cell? Step(Cell from, (int X, int Y) step) =>
        IsFloor(new Cell(from.X + step.X, from.Y + step.Y)) && IsFloor(new Cell(from.X + step.X, from.Y)) && IsFloor(new Cell(from.X, from.Y + step.Y))
            ? new Cell(from.X + step.X, from.Y + step.Y)
            : null;

    /// <summary>Gates are: each opens when it is their turn.</summary>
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
