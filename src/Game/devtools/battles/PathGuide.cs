using System.Numerics;

namespace HVT;

/// <summary>Guides the <see cref="AutoPlayer"/> along the path of a normal stage, at a planned speed.</summary>
public sealed class PathGuide(Game game)
{
    private readonly List<Collider> _gateColliders = [];
    private BossZone? _bossZone;
    private float _timeInBossZone;

    /// <summary>
    /// Planned time from one boss room to the next, in seconds. By default, slightly less than the magnetic field needs.
    /// </summary>
    public float PlannedTimePerBossZone { get; set; } = GetPathLength(game.CurrentMap.Nodes) / (game.CurStage.boss_mid_key2 > 0 ? 3 : 2) * 0.95f;

    /// <summary>Whether the hero takes longer to the next boss room than planned. The AutoPlayer then ignores chests.</summary>
    public bool IsLate => _timeInBossZone > PlannedTimePerBossZone;

    /// <summary>Returns the next point of the path, or null if the hero has no path to follow, e.g. in a boss fight.</summary>
    /// <param name="hurry">Leads to the boss room without delay, regardless of the planned time.</param>
    public Vector2? GetNextPosition(Vector2 heroPosition, float step, bool hurry = false)
    {
        if (game is not Game_Normal { GameState: EGameState.Normal } normalGame)
            return null;
        if (_bossZone != normalGame.CurrentBossZone)
            (_bossZone, _timeInBossZone) = (normalGame.CurrentBossZone, 0);
        _timeInBossZone += step;

        var nodes = normalGame.CurrentMap.Nodes;
        var slot = normalGame.nextBossData.bossType;
        var roomIndex = nodes.IndexOf(normalGame.CurrentMap.GetBossNode(slot)!);
        var previousBoss = slot switch
        {
            EBossType.FinalBoss when normalGame.CurStage.boss_mid_key2 > 0 => EBossType.MidBoss2,
            EBossType.FinalBoss or EBossType.MidBoss2 when normalGame.CurStage.boss_mid_key1 > 0 => EBossType.MidBoss1,
            _ => EBossType.None,
        };
        var startIndex = normalGame.CurrentMap.GetBossNode(previousBoss) is { } last ? nodes.IndexOf(last) : 0;
        var targetIndex = hurry ? roomIndex : startIndex + (int)((roomIndex - startIndex) * Math.Min(1, _timeInBossZone / PlannedTimePerBossZone));
        // Walk to the furthest point of the path that is in line of sight. Points behind a corner would lead into a wall.
        var currentIndex = FindNearestVisibleNode(nodes, heroPosition);
        targetIndex = Math.Clamp(targetIndex, Math.Max(0, currentIndex - 1), roomIndex);
        for (var i = Math.Min(targetIndex, currentIndex + 4); i > currentIndex; i--)
            if (HasLineOfSight(heroPosition, nodes[i].position))
                return nodes[i].position;
        return nodes[Math.Min(currentIndex, targetIndex)].position;
    }

    public bool IsWall(Vector2 position) => game.CurrentMap.GetTileType(position) switch
    {
        ETileType.Wall or ETileType.None => true,
        ETileType.BossRoomEntrance or ETileType.BossRoomExit => PhysicsWorld.OverlapCircle(position, 0.1f, Layer.WallLayer, _gateColliders) > 0, // only closed gates have an active collider
        _ => false,
    };

    private static float GetPathLength(List<MapNode> path) => path.Zip(path.Skip(1), static (from, to) => Vector2.Distance(from.position, to.position)).Sum();

    private int FindNearestVisibleNode(List<MapNode> nodes, Vector2 heroPosition)
    {
        var (best, nearest) = (0, float.MaxValue);
        for (var i = 0; i < nodes.Count; i++)
            if (Vector2.Distance(nodes[i].position, heroPosition) is var distance && distance < nearest && distance < 15 && HasLineOfSight(heroPosition, nodes[i].position))
                (best, nearest) = (i, distance);
        return best;
    }

    private bool HasLineOfSight(Vector2 from, Vector2 to)
    {
        var steps = (int)(Vector2.Distance(from, to) * 2) + 1;
        for (var i = 1; i <= steps; i++)
            if (IsWall(Vector2.Lerp(from, to, (float)i / steps)))
                return false;
        return true;
    }
}
