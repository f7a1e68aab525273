using BenchmarkDotNet.Attributes;
using Bramwick.Core;
using Emberwatch.Engine;
using HVT;

namespace Benchmarks;

/// <summary>
/// A frame of a battle with 1000 monsters, 300 projectiles and a full set of
/// skills, without rendering. Target: at most 6 ms on one core, no allocations.
/// </summary>
[MemoryDiagnoser]
public class BattleFrameBenchmark
{
    private const int SlimeKey = 51101, BatKey = 51102, OrbKey = 71012;
    private const int Level = 2_000_000; // monster level; high enough that no monster dies during the measurement

    private PC _hero = null!;

    /// <summary>Whether the battle includes skills and projectiles.</summary>
    [Params(false, true)]
    public bool IsFighting { get; set; }

    [GlobalSetup]
    public void Setup()
    {
        Battle.Start(seed: 1);
        HeadlessHost.RunFor(2);
        var game = HVT.Game.Current;
        _hero = game.CurPlayer;
        _hero.MaxHp = int.MaxValue;
        if (IsFighting)
            foreach (var key in (int[])[61001, 60001, 60009, 60010, 60011, 60012, 62001, 62003, 62004, 62008, 62009, 62010])
                for (var level = 0; level < 5; level++)
                    game.Skill.LearnSkill(Table.Skill[key]);
        game.TrySpawnMonsters(SlimeKey, Level, 600, _hero.Position, new PositionGetter_Random(9));
        game.TrySpawnMonsters(BatKey, Level, 400, _hero.Position, new PositionGetter_Random(7));
        for (var i = 0; IsFighting && i < 300; i++)
            LaunchOrb(game.allMonsters[i], 2 + i % 60 * 0.1f, i * 7);
        for (var second = 0; second < 5; second++)
        {
            _hero.Hp = _hero.MaxHp;
            HeadlessHost.RunFor(1);
        }
    }

    /// <summary>Fires a projectile that circles around the hero forever, to keep the number of projectiles constant.</summary>
    private void LaunchOrb(Damageable shooter, float radius, float degrees)
    {
        var orb = Table.Projectile[OrbKey].CreateProjectile(_hero.Position);
        (orb.Shooter, orb.destroyByTime) = (shooter, false);
        var mover = (DefenceStatueMove)orb.mover;
        (mover.Center, mover.Radius) = (_hero, radius);
        mover.SetPosition(degrees);
    }

    [Benchmark]
    public void RunFrame()
    {
        _hero.Hp = _hero.MaxHp;
        HeadlessHost.RunFrames();
    }
}

/// <summary>
/// Simulates seven minutes of the first stage. If a battle ends early, another one starts. Target: at most 25 s.
/// </summary>
[WarmupCount(1), IterationCount(3), RunOncePerIteration]
public class WholeBattleBenchmark
{
    [Benchmark]
    public void PlaySevenMinutes()
    {
        var seconds = 7 * 60f;
        for (var seed = 1; seconds > 0; seed++)
        {
            Battle.Start(seed);
            var game = HVT.Game.Current;
            _ = new AutoPlayer(game, seed: seed);
            HeadlessHost.RunUntil(() => game.IsGameEnd || game.GameTime >= seconds, 900);
            seconds -= game.GameTime;
        }
    }
}

internal static class Battle
{
    public static void Start(int seed)
    {
        BenchmarkSetup.Start();
        if (Table.Stage.Count == 0)
            HeadlessHost.RunUntilCompleted(Table.LoadAsync());
        GlobalRandom.Seed(seed);
        IngameScene.Register();
        GameManager.DestroyInstance();
        ServerManager.Server = new InMemoryServer();
        HeadlessHost.RunUntilCompleted(GameManager.Instance.Initialize());
        IngameManager.s_startData = new GameInitData { StageKey = 41001, CharacterKeys = [30001, 30002] };
        Scenes.Load(IngameScene.Name);
        if (!HeadlessHost.RunUntil(() => IngameManager.Instance.Initialized, 5))
            throw new InvalidOperationException("The battle did not start.");
    }
}
