/*
 * Fills a scene with a camera and 3000 sprites once, then measures frames that move the sprites
 * and draw the scene into one reused draw list. Sprites are sorted by height, so the movement
 * changes the drawing order from frame to frame.
 */
using System.Numerics;
using BenchmarkDotNet.Attributes;
using Emberwatch.Engine;

namespace Benchmarks;

/// <summary>Sorting and batching 3000 sprites from several atlas pages. Target: at most 1 ms per frame, no allocations.</summary>
[MemoryDiagnoser]
public class DrawingBenchmark
{
    private const int SpriteCount = 3000;

    private readonly DrawList _drawList = new();
    private readonly SceneObject[] _sprites = new SceneObject[SpriteCount];
    private int _frameCount;

    [GlobalSetup]
    public void Setup()
    {
        BenchmarkSetup.Start();
        new SceneObject("Camera").Add<Camera>();
        var drawings = Assets.Pages.Take(6).SelectMany(page => Assets.Sprites.Where(sprite => sprite.PageIndex == page.Id).Take(20)).ToArray();
        for (var i = 0; i < SpriteCount; i++)
        {
            var sprite = (_sprites[i] = new SceneObject("Sprite")).Add<SpriteRenderer>();
            // The step of 7 mixes the pages: with 20 drawings per page, sprites 0 to 2 take
            // drawings 0, 7 and 14 of the first page, and sprite 3 takes drawing 21 of the second.
            sprite.Sprite = drawings[i * 7 % drawings.Length];
            sprite.SortByY = true;
        }
    }

    [Benchmark]
    public int DrawFrame()
    {
        _frameCount++;
        for (var i = 0; i < SpriteCount; i++)
            _sprites[i].LocalPosition = new Vector2(MathF.Sin(i + _frameCount * 0.01f) * 4, MathF.Cos(i * 3 + _frameCount * 0.007f) * 7);
        Renderer.Draw(_drawList);
        return _drawList.Batches.Length;
    }
}
