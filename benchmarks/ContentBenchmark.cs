using BenchmarkDotNet.Attributes;
using Emberwatch.Engine;

namespace Benchmarks;

/// <summary>Loading content at startup, and animating a crowd of monsters.</summary>
[MemoryDiagnoser]
public class ContentBenchmark
{
    private readonly RigPlayer[] crowd = new RigPlayer[1000];

    [GlobalSetup]
    public void Setup()
    {
        Assets.Mount();
        var wolf = Assets.GetRig("Monster/wolf")!;
        for (var i = 0; i < crowd.Length; i++)
        {
            crowd[i] = new RigPlayer(wolf);
            crowd[i].Play("move", time: i * 0.01f);
        }
    }

    [Benchmark]
    public bool Mount() => Assets.Mount();

    [Benchmark]
    public byte[]? Decode_the_page_of_the_battle() => Assets.Pages.First(page => page.Name == "battle").Load();

    [Benchmark]
    public void Pose_a_thousand_wolves()
    {
        foreach (var wolf in crowd)
        {
            wolf.Advance(1 / 60f);
            wolf.UpdatePose();
        }
    }
}
