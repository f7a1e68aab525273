using System.Numerics;

namespace HVT;

/// <summary>Where monsters appear, and the register of those that live.</summary>
public abstract partial class Game
{
    private const int MostTries = 37;
    private const float FarAway = 25;

    // Overwritten by every spawn: copy what you need before anything can spawn again.
    private readonly List<MonsterController> _cachedList = [];

    /// <summary>
    /// The living ones, in the order they came. Walk it from last to first when something can die: what a monster
    /// summoned stands behind it, so linked deaths only take away places already passed.
    /// </summary>
    public List<MonsterController> allMonsters { get; } = [];

    public WaveController CreateWaveController(int sequenceKey, ESequenceType area)
    {
        var waves = new List<Wave>();
        foreach (var row in Table.Sequence[sequenceKey])
            if (row.map_area == area)
                waves.Add(new Wave(Table.Wave[row.wave_key], row.wave_start, row.wave_duration, row.pre_effect));
        waves.Sort();
        return new WaveController(waves);
    }

    /// <summary>Has no place yet.</summary>
    public MonsterController SpawnMonster(int key, int level)
    {
        var monster = MonsterController.CreateMonster(key, level);
        monster.SetViewActive(true);
        return monster;
    }

    /// <summary>The list is good until the next spawn.</summary>
    public List<MonsterController> TrySpawnMonsters(int key, int level, int amount, Vector2 center, PositionGetterBase rule)
    {
        _cachedList.Clear();
        for (var i = 0; i < amount; i++)
            _cachedList.Add(SpawnAt(key, level, GetSpawnPosition(center, rule, i, amount)));
        return _cachedList;
    }

    /// <inheritdoc cref="TrySpawnMonsters"/>
    public List<MonsterController> TrySpawnMonsterGroup(int groupKey, int amount, Vector2 center, PositionGetterBase rule)
    {
        _cachedList.Clear();
        var group = Table.MonsterGroup[groupKey];
        for (var i = 0; i < amount; i++)
        {
            var kind = group.SelectWeightRandom(static row => row.monster_gacha)!;
            _cachedList.Add(SpawnAt(kind.monster_key, kind.monster_level, GetSpawnPosition(center, rule, i, amount)));
        }
        return _cachedList;
    }

    private MonsterController SpawnAt(int key, int level, Vector2 place)
    {
        var monster = SpawnMonster(key, level);
        monster.SetPosition(place);
        return monster;
    }

    /// <summary>Asks the rule, again if that helps; then a place beside the way, short of any wall.</summary>
    public Vector2 GetSpawnPosition(Vector2 center, PositionGetterBase rule, int index, int total)
    {
        for (var tries = rule.IsRandom ? MostTries : 1; tries > 0; tries--)
        {
            var place = rule.GetPos(center, index, total);
            if (CanSpawn(place))
                return place;
        }
        // On this side of the gates that are shut, or the wall between would bring them all to the hero.
        var node = CurrentMap.FindNodeWithDistance(0, CurrentMap.Nodes.Count, center, Table.Const.monster_gen_radius * 0.01f, IsOpen)?.position ?? center;
        var target = node + PositionGetter_RandomPoint.CalcHexPosition(index);
        return CanSpawn(target) ? target : GetRay(node, target);
    }

    /// <summary>The end of the line, or as far as a wall lets it go, or its beginning.</summary>
    public Vector2 GetRay(Vector2 from, Vector2 to)
    {
        if (!PhysicsWorld.LineCast(from, to, Layer.WallLayer, out var hit))
            return to;
        var place = hit.Centroid + hit.Normal * 0.01f; // the border itself may belong to the wall's cell
        return CanSpawn(place) ? place : from;
    }

    public virtual bool CanSpawn(Vector2 place) => CurrentMap.GetTileType(place) is not (ETileType.None or ETileType.Wall);

    /// <summary>The hero can go there now. Monsters may be allowed less.</summary>
    public virtual bool IsOpen(Vector2 place) => CanSpawn(place);

    /// <summary>Once only, however often a boss that comes back to life asks.</summary>
    public void Register(MonsterController monster)
    {
        if (!allMonsters.Contains(monster))
            allMonsters.Add(monster);
    }

    public void UnRegister(MonsterController monster) => allMonsters.Remove(monster);

    public MonsterController? GetNearestMonster(Vector2 place)
    {
        MonsterController? nearest = null;
        var best = float.MaxValue;
        for (var i = 0; i < allMonsters.Count; i++)
        {
            var distance = Vector2.DistanceSquared(allMonsters[i].Position, place);
            if (distance < best)
                (nearest, best) = (allMonsters[i], distance);
        }
        return nearest;
    }

    /// <summary>Left behind by a walking hero: gone without a trace.</summary>
    public void RemoveFarDistanceMonsters()
    {
        var hero = CurPlayer.Position;
        for (var i = allMonsters.Count - 1; i >= 0 && i < allMonsters.Count; i--)
        {
            var monster = allMonsters[i];
            if (monster.MonsterType == EMonsterType.Normal && monster != CurBoss && Vector2.DistanceSquared(monster.Position, hero) >= FarAway * FarAway)
                monster.RemoveDirectly();
        }
    }

    /// <summary>Real deaths, with all they leave behind; traps and the current boss live on.</summary>
    public void KillAllMonsters()
    {
        for (var i = allMonsters.Count - 1; i >= 0; i--)
        {
            if (i >= allMonsters.Count)
                continue; // a death took others with it
            var monster = allMonsters[i];
            if (!monster.IsDead && !monster.IsTrap && monster != CurBoss)
                monster.Dead();
        }
    }
}
