/*
 * Measures mounting the content again after Setup has mounted it, loading the page named "battle",
 * and moving 1000 players of one shared wolf rig forward by a sixtieth of a second.
 */
using BenchmarkDotNet.Attributes;
using Emberwatch.Engine;

namespace Benchmarks;

/// <summary>Loading content at startup, and animating a crowd of monsters.</summary>
[MemoryDiagnoser]
public class ContentBenchmark
{
    private readonly RigPlayer[] _wolves = new RigPlayer[1000];

    [GlobalSetup]
    public void Setup()
    {
        Assets.Mount();
        var wolf = Assets.GetRig("Monster/wolf")!;
        for (var i = 0; i < _wolves.Length; i++)
        {
            // Start times run from 0 to 9.99 s in steps of 0.01 s, so the wolves don't move in
            // lockstep.
            _wolves[i] = new RigPlayer(wolf);
            _wolves[i].Play("move", time: i * 0.01f);
        }
    }

    [Benchmark]
    public bool Mount() => Assets.Mount();

    [Benchmark]
    public byte[]? DecodeBattlePage() => Assets.Pages.First(page => page.Name == "battle").Load();

    [Benchmark]
    public void AnimateThousandWolves()
    {
        foreach (var wolf in _wolves)
        {
            wolf.Advance(1 / 60f);
            wolf.UpdatePose();
        }
    }
}
