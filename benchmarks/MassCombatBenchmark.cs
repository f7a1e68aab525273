using BenchmarkDotNet.Attributes;
using Emberwatch.Engine;
using HVT;

namespace Benchmarks;

/// <summary>
/// A frame of a battle with UI and rendering. In each frame, 4 of 600 monsters die and 60 are hit, with effects, damage numbers,
/// sounds and loot. Target: at most 8 ms on the main thread.
/// </summary>
[MemoryDiagnoser]
public class MassCombatBenchmark
{
    private const int SlimeKey = 51101, MonsterCount = 600, DeathsPerFrame = 4, HitsPerFrame = 60;
    private const int Level = 5000; // monster level; high enough that monsters survive a single hit

    private readonly DrawList _drawList = new();
    private readonly List<Collider> _loot = [];
    private PC _hero = null!;
    private int _frameCount;

    [GlobalSetup]
    public void Setup()
    {
        IngameUiController.Register();
        Battle.Start(seed: 1);
        HVT.Game.Current.Level.AddExp(-1_000_000_000_000); // prevents level-ups, which would pause the game
        HeadlessHost.RunFor(2);
        _hero = HVT.Game.Current.CurPlayer;
        _hero.MaxHp = int.MaxValue;
        HVT.Game.Current.TrySpawnMonsters(SlimeKey, Level, MonsterCount, _hero.Position, new PositionGetter_Random(8));
        for (var i = 0; i < 300; i++)
            RunFrame();
    }

    [Benchmark]
    public int RunFrame()
    {
        var game = HVT.Game.Current;
        _hero.Hp = _hero.MaxHp;
        if (game.allMonsters.Count < MonsterCount)
            game.TrySpawnMonsters(SlimeKey, Level, MonsterCount - game.allMonsters.Count, _hero.Position, new PositionGetter_Random(8));
        for (var i = 0; i < DeathsPerFrame; i++)
            game.allMonsters[(_frameCount * 37 + i * 101) % game.allMonsters.Count].TakeDamage(int.MaxValue);
        for (var i = 0; i < HitsPerFrame; i++)
            game.Attack(_hero, game.allMonsters[(_frameCount * 61 + i * 7) % game.allMonsters.Count], new SkillDamageData(1));
        if (++_frameCount % 60 == 0)
            CollectLoot();
        HeadlessHost.RunFrames();
        Renderer.Draw(_drawList);
        return _drawList.QuadCount;
    }

    private void CollectLoot()
    {
        PhysicsWorld.OverlapCircle(_hero.Position, 12, PhysicsWorld.AllLayers, _loot, includeTriggers: true);
        foreach (var it in _loot)
            it.Object.Get<IngamePickUpObject>()?.OnHit();
    }
}
