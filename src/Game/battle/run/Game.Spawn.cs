using System.Numerics;

namespace HVT;

/// <summary>Spawns monsters and lists the living ones.</summary>
public abstract partial class Game
{
    private const int MaxSpawnAttempts = 37;
    private const float DespawnDistance = 25;

    // Monsters spawned by the last call of a TrySpawn method. The next call reuses the list.
    private readonly List<MonsterController> _cachedList = [];

    /// <summary>
    /// Living monsters, in the order they were spawned. Iterate backwards if monsters can die in the loop: a dying monster can
    /// take those that it has summoned with it, and they stand behind it in the list.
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

    /// <summary>Creates a monster without a position: the caller has to set it.</summary>
    public MonsterController SpawnMonster(int key, int level)
    {
        var monster = MonsterController.CreateMonster(key, level);
        monster.SetViewActive(true);
        return monster;
    }

    /// <summary>Spawns monsters around a center. The next spawn reuses the returned list.</summary>
    public List<MonsterController> TrySpawnMonsters(int key, int level, int amount, Vector2 center, PositionGetterBase rule)
    {
        _cachedList.Clear();
        for (var i = 0; i < amount; i++)
            _cachedList.Add(SpawnMonsterAt(key, level, GetSpawnPosition(center, rule, i, amount)));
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
            _cachedList.Add(SpawnMonsterAt(kind.monster_key, kind.monster_level, GetSpawnPosition(center, rule, i, amount)));
        }
        return _cachedList;
    }

    private MonsterController SpawnMonsterAt(int key, int level, Vector2 position)
    {
        var monster = SpawnMonster(key, level);
        monster.SetPosition(position);
        return monster;
    }

    /// <summary>Returns a valid spawn position. If the rule finds none, falls back to a position near the path.</summary>
    public Vector2 GetSpawnPosition(Vector2 center, PositionGetterBase rule, int index, int total)
    {
        for (var tries = rule.IsRandom ? MaxSpawnAttempts : 1; tries > 0; tries--)
        {
            var place = rule.GetPos(center, index, total);
            if (CanSpawn(place))
                return place;
        }
        // Only consider nodes that the hero can reach. Monsters behind a closed gate couldn't get to him.
        var node = CurrentMap.FindNodeWithDistance(0, CurrentMap.Nodes.Count, center, Table.Const.monster_gen_radius * 0.01f, IsReachableByHero)?.position ?? center;
        var target = node + PositionGetter_RandomPoint.CalcHexPosition(index);
        return CanSpawn(target) ? target : GetRay(node, target);
    }

    /// <summary>Returns <paramref name="to"/>, or the last point before a wall if one is in the way.</summary>
    public Vector2 GetRay(Vector2 from, Vector2 to)
    {
        if (!PhysicsWorld.LineCast(from, to, Layer.WallLayer, out var hit))
            return to;
        var place = hit.Centroid + hit.Normal * 0.01f; // step back a little: the contact point itself may lie in the wall's cell
        return CanSpawn(place) ? place : from;
    }

    public virtual bool CanSpawn(Vector2 position) => CurrentMap.GetTileType(position) is not (ETileType.None or ETileType.Wall);

    /// <summary>Whether the hero can currently reach a position, even if no monsters can spawn there.</summary>
    public virtual bool IsReachableByHero(Vector2 position) => CanSpawn(position);

    /// <summary>Adds a monster to <see cref="allMonsters"/>. Ignores duplicates: a boss that revives registers again.</summary>
    public void Register(MonsterController monster)
    {
        if (!allMonsters.Contains(monster))
            allMonsters.Add(monster);
    }

    public void UnRegister(MonsterController monster) => allMonsters.Remove(monster);

    public MonsterController? GetNearestMonster(Vector2 position)
    {
        MonsterController? nearest = null;
        var best = float.MaxValue;
        for (var i = 0; i < allMonsters.Count; i++)
        {
            var distance = Vector2.DistanceSquared(allMonsters[i].Position, position);
            if (distance < best)
                (nearest, best) = (allMonsters[i], distance);
        }
        return nearest;
    }

    /// <summary>Removes normal monsters that the hero has left far behind. They don't count as kills and drop nothing.</summary>
    public void RemoveFarDistanceMonsters()
    {
        var hero = CurPlayer.Position;
        for (var i = allMonsters.Count - 1; i >= 0 && i < allMonsters.Count; i--)
        {
            var monster = allMonsters[i];
            if (monster.MonsterType == EMonsterType.Normal && monster != CurBoss && Vector2.DistanceSquared(monster.Position, hero) >= DespawnDistance * DespawnDistance)
                monster.RemoveDirectly();
        }
    }

    /// <summary>Kills all monsters except traps and the current boss. They drop loot as usual.</summary>
    public void KillAllMonsters()
    {
        for (var i = allMonsters.Count - 1; i >= 0; i--)
        {
            if (i >= allMonsters.Count)
                continue; // one death can cause others, so the list may have become shorter than i
            var monster = allMonsters[i];
            if (!monster.IsDead && !monster.IsTrap && monster != CurBoss)
                monster.Dead();
        }
    }
}
