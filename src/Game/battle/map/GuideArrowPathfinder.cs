using System.Numerics;

namespace HVT;

/// <summary>
/// Pathfinding for the guide arrow: Dijkstra's algorithm on the cells of the map. Prefers the map's path, but also
/// leads out of dead ends.
/// </summary>
public sealed class GuideArrowPathfinder
{
    private const float OffPathCost = 3; // cost of a step outside the map's path; a step on the path costs 1
    private const int MaxLookAheadCells = 8;
    private const float HalfHeroWidth = 0.3f;

    private static readonly (int X, int Y)[] s_directions = [(0, 1), (0, -1), (1, 0), (-1, 0), (1, 1), (1, -1), (-1, 1), (-1, -1)];

    private readonly Map _map;
    private readonly HashSet<Cell> _pathCells = [];
    private readonly Dictionary<Cell, float> _costToGoal = [];
    private readonly PriorityQueue<Cell, float> _openCells = new();
    private Cell? _goal;

    public GuideArrowPathfinder(Map map)
    {
        _map = map;
        foreach (var (from, to) in map.Nodes.Zip(map.Nodes.Skip(1)))
            for (var fraction = 0f; fraction <= 1; fraction += 0.125f)
            {
                var (x, y) = map.WorldToCell(Vector2.Lerp(from.position, to.position, fraction));
                _pathCells.Add(new Cell(x, y));
                foreach (var step in s_directions)
                    _pathCells.Add(new Cell(x + step.X, y + step.Y));
            }
    }

    /// <summary>
    /// Returns the farthest position on the path to the goal that the hero can walk to in a straight line. If the goal is
    /// near or unreachable, returns the goal itself.
    /// </summary>
    public Vector2 GetNextWaypoint(Vector2 from, Vector2 goal)
    {
        var end = _map.WorldToCell(goal);
        if (end != _goal)
            CalculateCosts(end);
        var (next, cell) = (goal, _map.WorldToCell(from));
        for (var steps = 0; steps < MaxLookAheadCells; steps++)
        {
            if (GetNextCell(cell) is not { } following)
                return goal;
            cell = following;
            var place = _map.GetCellCenter(cell);
            // Don't check the first cell: the hero can always walk there, but next to a wall the check could fail.
            if (steps > 0 && !IsLineClear(from, place))
                break;
            next = place;
        }
        return next;
    }

    /// <summary>Returns the next cell toward the goal, or null if the goal is reached or unreachable.</summary>
    private Cell? GetNextCell(Cell cell)
    {
        Cell? best = null;
        var leastCost = _costToGoal.GetValueOrDefault(cell, float.MaxValue);
        foreach (var step in s_directions)
            if (GetNeighbor(cell, step) is { } next && _costToGoal.TryGetValue(next, out var cost) && cost < leastCost)
                (best, leastCost) = (next, cost);
        return best;
    }

    private void CalculateCosts(Cell goal)
    {
        _goal = goal;
        _costToGoal.Clear();
        _costToGoal[goal] = 0;
        _openCells.Enqueue(goal, 0);
        while (_openCells.TryDequeue(out var cell, out var cellCost))
        {
            if (cellCost > _costToGoal[cell])
                continue;
            foreach (var step in s_directions)
            {
                if (GetNeighbor(cell, step) is not { } next)
                    continue;
                var cost = cellCost + (step.X != 0 && step.Y != 0 ? 1.4f : 1) * (_pathCells.Contains(next) ? 1 : OffPathCost);
                if (cost >= _costToGoal.GetValueOrDefault(next, float.MaxValue))
                    continue;
                _costToGoal[next] = cost;
                _openCells.Enqueue(next, cost);
            }
        }
    }

    /// <summary>Returns the adjacent cell, or null if it is a wall or the diagonal step would cut a corner.</summary>
    private Cell? GetNeighbor(Cell from, (int X, int Y) step) =>
        IsWalkable(new Cell(from.X + step.X, from.Y + step.Y)) && IsWalkable(new Cell(from.X + step.X, from.Y)) && IsWalkable(new Cell(from.X, from.Y + step.Y))
            ? new Cell(from.X + step.X, from.Y + step.Y)
            : null;

    /// <summary>Whether the path can lead through a cell. Closed gates count as walkable, because they open later.</summary>
    private bool IsWalkable(Cell cell) => _map.GetTileType(cell) is not (ETileType.None or ETileType.Wall);

    private bool IsLineClear(Vector2 from, Vector2 to)
    {
        var offset = to - from;
        var side = Vector2.Normalize(new Vector2(-offset.Y, offset.X)) * HalfHeroWidth;
        var steps = (int)(offset.Length() * 3) + 1;
        for (var i = 1; i <= steps; i++)
        {
            var place = from + offset * i / steps;
            if (!IsWalkable(_map.WorldToCell(place + side)) || !IsWalkable(_map.WorldToCell(place - side)))
                return false;
        }
        return true;
    }
}
