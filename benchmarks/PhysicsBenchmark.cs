/*
 * Builds a walled field around the origin with monsters, moving trigger circles and resting coins,
 * then measures one physics step and one circle query on it. Step steers the monsters and places
 * the projectiles itself before it runs the frame, so the state carries over from one call to the
 * next. Setup calls it too, to let the crowd gather.
 */
using System.Numerics;
using BenchmarkDotNet.Attributes;
using Emberwatch.Engine;

namespace Benchmarks;

/// <summary>A physics step of a large battle: monsters push toward the hero, among walls, projectiles and coins.</summary>
[MemoryDiagnoser]
public class PhysicsBenchmark
{
    private readonly List<Body> _monsters = [];
    private readonly List<SceneObject> _projectiles = [];
    private readonly List<Collider> _nearbyColliders = [];

    [Params(1000)]
    public int MonsterCount { get; set; }

    [GlobalSetup]
    public void Setup()
    {
        HeadlessHost.Reset();
        var random = new Random(1);
        // Each coordinate lies between -reach and reach. The fixed seed above gives the same
        // layout in every run.
        Vector2 GetRandomPosition(float reach) => new Vector2(random.NextSingle() - 0.5f, random.NextSingle() - 0.5f) * 2 * reach;

        var solid = new bool[60 * 60];
        // Index i stands for column i % 60 and row i / 60. The border is solid, and so are
        // scattered cells in rows 4, 13, 22 and so on: i = 241 (row 4, column 1) is solid because
        // 241 % 7 is 3.
        for (var i = 0; i < solid.Length; i++)
            solid[i] = i % 60 is 0 or 59 || i / 60 is 0 or 59 || i % 7 == 3 && i / 60 % 9 == 4;
        var walls = new SceneObject("walls") { LocalPosition = new Vector2(-30) };
        walls.Add<TileCollider>().SetCells(new Cell(0, 0), 60, 60, solid, Vector2.One);

        var pool = new SceneObject("pool");
        for (var i = 0; i < MonsterCount; i++)
        {
            var monster = new SceneObject("monster", pool) { LocalPosition = GetRandomPosition(15) };
            monster.Add(new CircleCollider { Radius = 0.3f + random.NextSingle() * 0.15f });
            _monsters.Add(monster.Add<Body>());
        }
        for (var i = 0; i < 300; i++)
        {
            var shot = new SceneObject("shot", pool) { LocalPosition = GetRandomPosition(12) };
            shot.Add(new CircleCollider { Radius = 0.2f, IsTrigger = true });
            shot.Add<ContactListener>();
            _projectiles.Add(shot);
        }
        for (var i = 0; i < 300; i++)
            new SceneObject("coin", pool) { LocalPosition = GetRandomPosition(12) }.Add(new CircleCollider { Radius = 0.2f, IsTrigger = true });
        for (var i = 0; i < 200; i++)
            Step();
    }

    [Benchmark]
    public void Step()
    {
        foreach (var monster in _monsters)
        {
            // The goal is the origin, so the negated position points to it. Within one unit a
            // monster stops, which also keeps Normalize away from a zero vector, whose result
            // would be NaN.
            var to = -monster.Position;
            monster.Velocity = to.LengthSquared() > 1 ? Vector2.Normalize(to) * 1.5f : Vector2.Zero;
        }
        for (var i = 0; i < _projectiles.Count; i++)
            _projectiles[i].Position = new Vector2(MathF.Sin(Time.Now * 0.7f + i), MathF.Cos(Time.Now * 0.9f + i * 1.3f)) * 10;
        HeadlessHost.RunFrames(1, Time.PhysicsStep);
    }

    /// <summary>A typical query of a skill: up to 50 colliders within 8 units.</summary>
    [Benchmark]
    public int FindNearbyColliders() => PhysicsWorld.OverlapCircle(Vector2.Zero, 8, PhysicsWorld.AllLayers, _nearbyColliders, 50);

    private sealed class ContactListener : Component, IContactListener;
}
