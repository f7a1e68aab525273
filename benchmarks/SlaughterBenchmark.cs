using BenchmarkDotNet.Attributes;
using Emberwatch.Engine;
using HVT;

namespace Benchmarks;

/// <summary>
/// A frame of a battle with UI and rendering. In each frame, 4 of 600 monsters die and 60 are hit, with effects, damage numbers,
/// sounds and loot. Target: at most 8 ms on the main thread.
/// </summary>
[MemoryDiagnoser]
public class MassCombatFrame
{
    private const int Slime = 51101, MonsterCount = 600, DeathsPerFrame = 4, HitsPerFrame = 60;
    private const int Level = 5000; // monster level, high enough to survive a single hit

    private readonly DrawList _list = new();
    private readonly List<Collider> _loot = [];
    private PC _hero = null!;
    private int _frame;

    [GlobalSetup]
    public void Start()
    {
        IngameUiController.Register();
        Battle.Begin(seed: 1);
        HVT.Game.Current.Level.AddExp(-1_000_000_000_000); // prevents level-ups, which would pause the game
        HeadlessHost.RunFor(2);
        _hero = HVT.Game.Current.CurPlayer;
        _hero.MaxHp = int.MaxValue;
        HVT.Game.Current.TrySpawnMonsters(Slime, Level, MonsterCount, _hero.Position, new PositionGetter_Random(8));
        for (var i = 0; i < 300; i++)
            Frame();
    }

    [Benchmark]
    public int Frame()
    {
        var game = HVT.Game.Current;
        _hero.Hp = _hero.MaxHp;
        if (game.allMonsters.Count < MonsterCount)
            game.TrySpawnMonsters(Slime, Level, MonsterCount - game.allMonsters.Count, _hero.Position, new PositionGetter_Random(8));
        for (var i = 0; i < DeathsPerFrame; i++)
            game.allMonsters[(_frame * 37 + i * 101) % game.allMonsters.Count].TakeDamage(int.MaxValue);
        for (var i = 0; i < HitsPerFrame; i++)
            game.Attack(_hero, game.allMonsters[(_frame * 61 + i * 7) % game.allMonsters.Count], new SkillDamageData(1));
        if (++_frame % 60 == 0)
            CollectLoot();
        HeadlessHost.RunFrames();
        Renderer.Draw(_list);
        return _list.QuadCount;
    }

    private void CollectLoot()
    {
        PhysicsWorld.OverlapCircle(_hero.Position, 12, PhysicsWorld.AllLayers, _loot, includeTriggers: true);
        foreach (var it in _loot)
            it.Object.Get<IngamePickUpObject>()?.OnHit();
    }
}
