using System.Numerics;
using BenchmarkDotNet.Attributes;
using Emberwatch.Engine;

namespace Benchmarks;

/// <summary>Sorting and batching 3000 sprites from several atlas pages. Target: at most 1 ms per frame, no allocations.</summary>
[MemoryDiagnoser]
public class DrawingBenchmark
{
    private const int SpriteCount = 3000;

    private readonly DrawList _list = new();
    private readonly SceneObject[] _crowd = new SceneObject[SpriteCount];
    private int _frame;

    [GlobalSetup]
    public void Build()
    {
        BenchmarkSetup.Begin();
        new SceneObject("Camera").Add<Camera>();
        var drawings = Assets.Pages.Take(6).SelectMany(page => Assets.Sprites.Where(sprite => sprite.Page == page.Id).Take(20)).ToArray();
        for (var i = 0; i < SpriteCount; i++)
        {
            var sprite = (_crowd[i] = new SceneObject("Sprite")).Add<SpriteRenderer>();
            sprite.Sprite = drawings[i * 7 % drawings.Length];
            sprite.ByFoot = true;
        }
    }

    [Benchmark]
    public int Frame()
    {
        _frame++;
        for (var i = 0; i < SpriteCount; i++)
            _crowd[i].LocalPosition = new Vector2(MathF.Sin(i + _frame * 0.01f) * 4, MathF.Cos(i * 3 + _frame * 0.007f) * 7);
        Renderer.Draw(_list);
        return _list.Batches.Length;
    }
}
