/*
 * Divides a normal stage into zones, each joining a wave controller to the gates of one area and
 * two lists of spawnable tiles. Game_Normal.Initialize creates them in path order and ends with
 * the final zone. The base constructor reads Area and calls UpdateSpawnArea, so a subclass only
 * supplies its area and fills the lists. Later, Game_Normal moves the gates and chooses between
 * the lists in CanSpawn.
 */
namespace HVT;

/// <summary>A zone of a normal stage: its waves, the gates of its boss room, and the tiles where monsters can spawn.</summary>
public abstract class BossZone
{
    private readonly List<BossRoomWall> _enteranceWalls;
    private readonly List<BossRoomWall> _exitWalls;
    protected readonly Map _map;

    /// <summary>
    /// Calls overridden members before a subclass's constructor body would run, so Area and
    /// UpdateSpawnArea must not depend on state that is set there.
    /// </summary>
    protected BossZone(WaveController waves, Map map)
    {
        WaveController = waves;
        _map = map;
        _enteranceWalls = map.GetBossRoomWalls(Area, EBossWallType.BossRoomEntracne);
        _exitWalls = map.GetBossRoomWalls(Area, EBossWallType.BossRoomExit);
        foreach (var wall in _exitWalls)
            wall.Object.SetActive(true);
        UpdateSpawnArea();
    }

    public WaveController WaveController { get; }

    public List<ETileType> monsterSpawnableTiles { get; } = [];

    /// <summary>
    /// Applies once CurBoss is set and nextBossData is a boss. That is already the case after the
    /// guardian's death, because CurBoss still refers to the guardian.
    /// </summary>
    public List<ETileType> monsterSpawnableTiles_Boss { get; } = [];

    public abstract EArea Area { get; }

    protected abstract void UpdateSpawnArea();

    public void SetEnteranceWallActive(bool active) => SetWallsActive(_enteranceWalls, active);

    public void SetExitWallActive(bool active) => SetWallsActive(_exitWalls, active);

    private static void SetWallsActive(List<BossRoomWall> walls, bool active)
    {
        foreach (var wall in walls)
        {
            // Needed for collapsing too: Game_Normal.Initialize deactivates all walls before it
            // sets the gates.
            wall.Object.SetActive(true);
            if (active)
                wall.Appear();
            else
                wall.Collapse();
        }
    }
}

public sealed class Mid1BossZone(WaveController waves, Map map) : BossZone(waves, map)
{
    public override EArea Area => EArea.Mid1;

    protected override void UpdateSpawnArea()
    {
        monsterSpawnableTiles.Add(ETileType.Mid1);
        monsterSpawnableTiles_Boss.Add(ETileType.Mid1BossRoom);
    }
}

public sealed class Mid2BossZone(WaveController waves, Map map) : BossZone(waves, map)
{
    public override EArea Area => EArea.Mid2;

    protected override void UpdateSpawnArea()
    {
        monsterSpawnableTiles.AddRange([ETileType.Mid1BossRoom, ETileType.Mid2]);
        monsterSpawnableTiles_Boss.Add(ETileType.Mid2BossRoom);
    }
}

/// <summary>
/// The last zone of a stage. Its monsters can also spawn in the previous boss room, and in the areas of zones that the
/// stage doesn't use.
/// </summary>
public sealed class FinalBossZone(WaveController waves, Map map) : BossZone(waves, map)
{
    public override EArea Area => EArea.Final;

    protected override void UpdateSpawnArea()
    {
        // Needs Game.Current and its stage to be set already. A key below 1 means that the stage
        // has no such zone: with only the first mid boss, the list becomes Mid1BossRoom, Mid2,
        // Mid2BossRoom, Final.
        var stage = Game.Current.CurStage;
        if (stage.boss_mid_key1 < 1)
            monsterSpawnableTiles.AddRange([ETileType.Mid1, ETileType.Mid1BossRoom, ETileType.Mid2, ETileType.Mid2BossRoom]);
        else if (stage.boss_mid_key2 < 1)
            monsterSpawnableTiles.AddRange([ETileType.Mid1BossRoom, ETileType.Mid2, ETileType.Mid2BossRoom]);
        else
            monsterSpawnableTiles.Add(ETileType.Mid2BossRoom);
        monsterSpawnableTiles.Add(ETileType.Final);
        monsterSpawnableTiles_Boss.Add(ETileType.FinalBossRoom);
    }
}
