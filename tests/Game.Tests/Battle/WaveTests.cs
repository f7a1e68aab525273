using System.Numerics;

namespace Emberwatch.Game.Tests.Battle;

public sealed class WaveTests : IDisposable
{
    private readonly BattleFixture _battle = new();

    private HVT.Game Game => _battle.Game;

    public WaveTests() => Game.KillAllMonsters();

    public void Dispose() => _battle.Dispose();

    private static Wave CreateWave(int start, int duration, int interval, int amount, int maintain = 0) =>
        new(new WaveInfo { monster_key = 51101, monster_level = 1, monster_amount = amount, spawn_time = interval, maintain = maintain, follow_player = true }, start, duration, "");

    [Fact]
    public void A_wave_spawns_at_its_start_and_then_at_its_interval()
    {
        var waves = new WaveController([CreateWave(0, 10, 5, 2), CreateWave(3, 0, 60, 7)]);
        var counts = new List<int>();
        for (var second = 0; second < 12; second++)
        {
            waves.Tick(1);
            counts.Add(Game.allMonsters.Count);
        }
        Assert.Equal([2, 2, 9, 9, 11, 11, 11, 11, 11, 13, 13, 13], counts);
        Assert.True(waves.IsSpawnFinished);
    }

    [Fact]
    public void A_full_wave_waits_until_a_monster_dies_and_then_spawns_a_whole_batch()
    {
        var waves = new WaveController([CreateWave(0, 60, 1, 3, maintain: 4)]);
        waves.Tick(0.5f);
        waves.Tick(1);
        waves.Tick(1);
        Assert.Equal(6, Game.allMonsters.Count);
        for (var left = 3; left > 0; left--)
            Game.allMonsters[0].Dead();
        waves.Tick(1);
        Assert.Equal(6, Game.allMonsters.Count);
    }

    [Fact]
    public void Restoring_the_wave_time_spawns_nothing_and_raises_no_events()
    {
        var startedWaveCount = 0;
        void Count(Wave wave) => startedWaveCount++;
        WaveController.waveStart += Count;
        var waves = new WaveController([CreateWave(0, 12, 5, 1), CreateWave(10, 20, 5, 1), CreateWave(30, 5, 5, 1)]);
        waves.SetWaveTime(12);
        Assert.Equal((0, 0), (startedWaveCount, Game.allMonsters.Count));
        waves.Tick(2.9f);
        Assert.Empty(Game.allMonsters);
        waves.Tick(0.2f);
        Assert.Single(Game.allMonsters);
        waves.Tick(15);
        Assert.Equal(1, startedWaveCount);
        WaveController.waveStart -= Count;
    }

    [Fact]
    public void Without_waves_spawning_is_finished_and_the_time_can_be_restored()
    {
        var waves = new WaveController([]);
        waves.SetWaveTime(37);
        Assert.Equal((true, 37), (waves.IsSpawnFinished, waves.Time));
    }

    [Fact]
    public void Monsters_that_dont_follow_the_hero_reach_his_initial_position_after_a_second()
    {
        var wave = new Wave(new WaveInfo { monster_key = 51101, monster_level = 1, monster_amount = 4, spawn_time = 9, spawn_position = ESpawnPosition.random_point }, 0, 9, "");
        wave.OnStart();
        var first = Game.allMonsters[0];
        Assert.All(Game.allMonsters, it => Assert.Equal(_battle.Hero.Position - first.Position, it.Movement.TargetVelocity));
    }

    [Theory]
    [InlineData(0, 0, 0)]
    [InlineData(3, -0.5f, 0.8660254f)]
    [InlineData(6, 0.5f, -0.8660254f)]
    [InlineData(7, 2, 0)]
    [InlineData(8, 1.5f, 0.8660254f)]
    [InlineData(19, 3, 0)]
    [InlineData(61, 5, 0)]
    public void Clusters_are_arranged_in_a_hexagonal_grid(int index, float x, float y) =>
        Assert.True(Vector2.Distance(new Vector2(x, y), PositionGetter_RandomPoint.CalcHexPosition(index)) < 1e-5f);

    [Fact]
    public void Invalid_spawn_positions_fall_back_to_the_path()
    {
        var far = new Vector2(500, 500);
        var place = Game.GetSpawnPosition(far, new PositionGetter_Circle(3), 0, 4);
        Assert.True(Game.CanSpawn(place) || place == far);
        var near = Game.GetSpawnPosition(_battle.Hero.Position, new PositionGetter_Circle(10), 2, 4);
        Assert.True(Game.CanSpawn(near));
    }

    /// <summary>The gate is closed while the guardian lives. After the guardian's death, monsters only spawn in the boss room.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Monsters_dont_spawn_on_top_of_a_hero_near_a_boss_room(bool guardianDied)
    {
        var game = (Game_Normal)Game;
        game.GenGuardian(game.nextBossData);
        var gate = Game.CurBoss!.Position;
        if (guardianDied)
            Game.CurBoss.Dead();
        var spawns = (from node in Game.CurrentMap.Nodes
                      where Vector2.Distance(node.position, gate) < 20 && Game.IsReachableByHero(node.position)
                      from index in Enumerable.Range(0, 30)
                      let position = Game.GetSpawnPosition(node.position, new PositionGetter_Circle(10), index, 30)
                      select (Distance: Vector2.Distance(node.position, position), IsReachable: Game.IsReachableByHero(position))).ToList();
        Assert.InRange(spawns.Min(static it => it.Distance), 4, 10);
        if (!guardianDied)
            Assert.All(spawns, static it => Assert.True(it.IsReachable, "A monster spawned behind the closed gate."));
    }

    [Fact]
    public void Only_distant_monsters_that_are_no_bosses_are_removed()
    {
        var hero = _battle.Hero.Position;
        var near = Place(51101, 24.9f);
        Place(51101, 25.1f);
        var guardian = Place(52103, 40);
        Game.RemoveFarDistanceMonsters();
        Assert.Equal([near, guardian], Game.allMonsters);
        Assert.Same(near, Game.GetNearestMonster(hero));

        MonsterController Place(int key, float distance)
        {
            var monster = Game.SpawnMonster(key, 1);
            monster.SetPosition(hero + new Vector2(distance, 0));
            return monster;
        }
    }
}
