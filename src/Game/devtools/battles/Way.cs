using System.Numerics;

namespace HVT;

/// <summary>Leads through a normal stage at the pace it was made for.</summary>
public sealed class Way(Game game)
{
    private readonly List<Collider> _gate = [];
    private BossZone? _section;
    private float _time;

    /// <summary>Seconds taken to cross a section before its boss room is entered.</summary>
    public float Pace { get; set; } = 105;

    /// <summary>Time to go on, whatever is still lying around.</summary>
    public bool Late => _time > Pace;

    /// <summary>Null: there is nowhere to go, or the hero is there.</summary>
    public Vector2? Next(Vector2 hero, float step)
    {
        if (game is not Game_Normal { GameState: EGameState.Normal } walk)
            return null;
        if (_section != walk.CurrentBossZone)
            (_section, _time) = (walk.CurrentBossZone, 0);
        _time += step;

        var nodes = walk.CurrentMap.Nodes;
        var slot = walk.nextBossData.bossType;
        var room = nodes.IndexOf(walk.CurrentMap.GetBossNode(slot)!);
        var before = slot switch
        {
            EBossType.FinalBoss when walk.CurStage.boss_mid_key2 > 0 => EBossType.MidBoss2,
            EBossType.FinalBoss or EBossType.MidBoss2 when walk.CurStage.boss_mid_key1 > 0 => EBossType.MidBoss1,
            _ => EBossType.None,
        };
        var start = walk.CurrentMap.GetBossNode(before) is { } last ? nodes.IndexOf(last) : 0;
        var due = start + (int)((room - start) * Math.Min(1, _time / Pace));
        // The last step of the way that can be seen from here, but none behind a corner.
        var here = NearestInSight(nodes, hero);
        due = Math.Clamp(due, Math.Max(0, here - 1), room);
        for (var i = Math.Min(due, here + 4); i > here; i--)
            if (Sees(hero, nodes[i].position))
                return nodes[i].position;
        return nodes[Math.Min(here, due)].position;
    }

    public bool IsWall(Vector2 place) => game.CurrentMap.GetTileType(place) switch
    {
        ETileType.Wall or ETileType.None => true,
        ETileType.BossRoomEntrance or ETileType.BossRoomExit => PhysicsWorld.OverlapCircle(place, 0.1f, Layer.WallLayer, _gate) > 0, // may stand open
        _ => false,
    };

    private int NearestInSight(List<MapNode> nodes, Vector2 hero)
    {
        var (best, nearest) = (0, float.MaxValue);
        for (var i = 0; i < nodes.Count; i++)
            if (Vector2.Distance(nodes[i].position, hero) is var distance && distance < nearest && distance < 15 && Sees(hero, nodes[i].position))
                (best, nearest) = (i, distance);
        return best;
    }

    private bool Sees(Vector2 from, Vector2 to)
    {
        var steps = (int)(Vector2.Distance(from, to) * 2) + 1;
        for (var i = 1; i <= steps; i++)
            if (IsWall(Vector2.Lerp(from, to, (float)i / steps)))
                return false;
        return true;
    }
}
