namespace HVT;

/// <summary>Spawns a group of monsters when it starts, and another one after each interval. Times are whole seconds.</summary>
public sealed class Wave : IComparable<Wave>
{
    /// <summary>Calculates random spawn positions around the hero, for waves whose spawn point isn't marked on the map.</summary>
    public static readonly PositionGetterBase positionGetterFallback = new PositionGetter_Random_biasedAngle(10);

    private readonly List<MonsterController>? _spawnedMonsters;
    private readonly Action<Damageable>? _onMonsterDeadOrRemoved;
    private float _timer;

    public Wave(WaveInfo info, int start, int duration, string preEffect)
    {
        Info = info;
        StartTime = start;
        Duration = duration;
        PreEff = preEffect == "wave";
        var distance = Table.Const.monster_gen_radius * 0.01f;
        positionGetter = info.spawn_position switch
        {
            ESpawnPosition.random => new PositionGetter_Random_biasedAngle(distance),
            ESpawnPosition.circle => new PositionGetter_Circle(distance),
            ESpawnPosition.random_point => new PositionGetter_RandomPoint_biasesAngle(distance),
            _ => new PositionGetter_PositionMarker(info.spawn_position),
        };
        if (info.maintain > 0)
        {
            _spawnedMonsters = [];
            _onMonsterDeadOrRemoved = OnMonsterDeadOrRemoved;
        }
    }

    public WaveInfo Info { get; }

    public int StartTime { get; }

    public int Duration { get; }

    public int EndTime => StartTime + Duration;

    /// <summary>Whether the wave is announced on the screen.</summary>
    public bool PreEff { get; }

    public int SpawnInterval => Info.spawn_time;

    public PositionGetterBase positionGetter { get; }

    public int CompareTo(Wave? other) => StartTime.CompareTo(other?.StartTime ?? int.MinValue);

    public void OnStart()
    {
        _timer = 0;
        SpawnMonster();
    }

    /// <summary>Spawns a group each time the spawn interval has passed, but at most one per call.</summary>
    public void Tick(float step)
    {
        _timer += step;
        if (_timer < SpawnInterval)
            return;
        _timer -= SpawnInterval;
        SpawnMonster();
    }

    /// <summary>Adjusts the spawn timer after a jump to another time on the timeline. Spawns nothing.</summary>
    public void SetTime(float time)
    {
        _timer = 0;
        if (time < StartTime || time > EndTime)
            return;
        _timer = time - StartTime;
        while (_timer > SpawnInterval)
            _timer -= SpawnInterval;
    }

    /// <summary>
    /// Spawns a group, unless the limit of living monsters in this wave is reached. Always spawns the whole group, even
    /// if that exceeds the limit.
    /// </summary>
    public void SpawnMonster()
    {
        if (_spawnedMonsters is not null && _spawnedMonsters.Count >= Info.maintain)
            return;
        var game = Game.Current;
        var hero = game.CurPlayer.Position;
        var batch = Info.monster_key >= 1
            ? game.TrySpawnMonsters(Info.monster_key, Info.monster_level, Info.monster_amount, hero, positionGetter)
            : game.TrySpawnMonsterGroup(Info.monster_group_key, Info.monster_amount, hero, positionGetter);
        if (batch.Count == 0)
            return;

        var first = batch[0].Position;
        for (var i = 0; i < batch.Count; i++)
        {
            var monster = batch[i];
            monster.FollowPlayer = Info.follow_player;
            if (!Info.follow_player)
            {
                // Use the offset to the hero as velocity, so that the monsters reach his current position after one second.
                // Monsters in a cluster all use the offset of the first one, which keeps the formation.
                var from = Info.spawn_position == ESpawnPosition.random_point ? first : monster.Position;
                monster.SetVelocity(game.CurPlayer.Position - from);
            }
            if (_spawnedMonsters is null)
                continue;
            _spawnedMonsters.Add(monster);
            monster.onDead += _onMonsterDeadOrRemoved;
            monster.onRemoved += _onMonsterDeadOrRemoved;
        }
    }

    private void OnMonsterDeadOrRemoved(Damageable monster)
    {
        _spawnedMonsters!.Remove((MonsterController)monster);
        monster.onDead -= _onMonsterDeadOrRemoved;
        monster.onRemoved -= _onMonsterDeadOrRemoved;
    }
}
