using System.Numerics;

namespace HVT;

/// <summary>A node of the path through a map.</summary>
public sealed record MapNode(Vector2 position);

/// <summary>
/// The map of a stage. To find out whether a position is free, check the type of its cell instead of using physics. The
/// cells of gates never change: an open gate only disables its collider.
/// </summary>
public sealed partial class Map : Component
{
    private readonly List<PositionMarker> _markers = [];
    private readonly List<PositionMarker_MonsterSpawn> _monsterSpawnMarkers = [];
    private readonly List<BossRoomWall> _walls = [];
    private readonly Dictionary<EBossType, MapNode> _bossNodes = [];
    private TileGrid _grid = null!;
    private char[,] _area = new char[0, 0];

    public int MinX { get; private set; }

    public int MaxX { get; private set; }

    public int MinY { get; private set; }

    public int MaxY { get; private set; }

    public Cell GridOffset => new(MinX, MinY);

    public IReadOnlyList<BossRoomWall> Walls => _walls;

    /// <summary>The path through the map, from the start to the final boss.</summary>
    public List<MapNode> Nodes { get; private set; } = [];

    // ---- cells

    public Cell WorldToCell(Vector2 position) => _grid.WorldToCell(position);

    public Vector2 GetCellCenter(Cell cell) => _grid.GetCellCenter(cell);

    public ETileType GetTileType(Cell cell) =>
        cell.X < MinX || cell.X > MaxX || cell.Y < MinY || cell.Y > MaxY ? ETileType.None : (ETileType)_area[cell.X - MinX, cell.Y - MinY];

    public ETileType GetTileType(Vector2 position) => GetTileType(WorldToCell(position));

    /// <summary>Whether a position is in a wall, in a gate (closed or open) or outside the map.</summary>
    public bool IsWall(Vector2 position) =>
        GetTileType(position) is ETileType.None or ETileType.BossRoomEntrance or ETileType.BossRoomExit or ETileType.Wall;

    public static EArea TileTypeToArea(ETileType tile) => tile switch
    {
        ETileType.Mid1 or ETileType.Mid1BossRoom => EArea.Mid1,
        ETileType.Mid2 or ETileType.Mid2BossRoom => EArea.Mid2,
        ETileType.Final or ETileType.FinalBossRoom => EArea.Final,
        _ => (EArea)(-1),
    };

    // ---- positions

    public Vector2 GetPosition(EMapPosition mapPosition) =>
        _markers.Find(marker => marker.Position == mapPosition)?.Object.Position ?? throw new InvalidOperationException($"{Object.Name} has no marker {mapPosition}.");

    public EMapPosition GetPrevPosition(EMapPosition mapPosition) => mapPosition switch
    {
        EMapPosition.FinalBossPosition when HasMarker(EMapPosition.MidBoss2Position) => EMapPosition.MidBoss2Position,
        EMapPosition.FinalBossPosition or EMapPosition.MidBoss2Position when HasMarker(EMapPosition.MidBoss1Position) => EMapPosition.MidBoss1Position,
        EMapPosition.FinalBossPosition or EMapPosition.MidBoss2Position or EMapPosition.MidBoss1Position => EMapPosition.PlayerStartPosition,
        _ => (EMapPosition)(-1),
    };

    /// <summary>Returns the next value of the enum, even if the map has no such marker; -1 after the final boss.</summary>
    public static EMapPosition GetNextPosition(EMapPosition mapPosition) =>
        mapPosition is >= EMapPosition.PlayerStartPosition and < EMapPosition.FinalBossPosition ? mapPosition + 1 : (EMapPosition)(-1);

    private bool HasMarker(EMapPosition mapPosition) => _markers.Exists(marker => marker.Position == mapPosition);

    public PositionMarker_MonsterSpawn? GetMonsterPositionMarkerOrNull(EArea area, EMapPosition mapPosition)
    {
        foreach (var marker in _monsterSpawnMarkers)
            if (marker.Area == area && marker.Position == mapPosition)
                return marker;
        return null;
    }

    public List<BossRoomWall> GetBossRoomWalls(EArea area, EBossWallType type) => _walls.FindAll(wall => wall.Area == area && wall.WallType == type);

    // ---- path

    public MapNode? GetNearestNode(Vector2 position)
    {
        MapNode? nearest = null;
        var best = float.MaxValue;
        foreach (var node in Nodes)
        {
            var distance = Vector2.DistanceSquared(node.position, position);
            if (distance < best)
                (nearest, best) = (node, distance);
        }
        return nearest;
    }

    /// <summary>Returns the node in [start, last) whose distance to the center is closest to the given distance.</summary>
    /// <param name="filter">Only considers positions for which this returns true.</param>
    public MapNode? FindNodeWithDistance(int start, int last, Vector2 center, float distance, Predicate<Vector2>? filter = null)
    {
        MapNode? found = null;
        var best = float.MaxValue;
        for (var i = Math.Max(0, start); i < Math.Min(last, Nodes.Count); i++)
        {
            var difference = MathF.Abs(Vector2.Distance(Nodes[i].position, center) - distance);
            if (difference < best && filter?.Invoke(Nodes[i].position) != false)
                (found, best) = (Nodes[i], difference);
        }
        return found;
    }

    /// <summary>Returns the next node, or null after the last one. If the given node isn't on the path, returns the first node.</summary>
    public MapNode? GetNextNodeOrNull(MapNode node)
    {
        var next = Nodes.IndexOf(node) + 1;
        return next < Nodes.Count ? Nodes[next] : null;
    }

    /// <summary>Returns the node closest to a boss's position.</summary>
    public MapNode? GetBossNode(EBossType slot)
    {
        if (slot is not (EBossType.MidBoss1 or EBossType.MidBoss2 or EBossType.FinalBoss))
            return null;
        if (!_bossNodes.TryGetValue(slot, out var node) && GetNearestNode(GetPosition(PositionMarker.ToMapPosition(slot))) is { } nearest)
            _bossNodes[slot] = node = nearest;
        return node;
    }
}
