/*
 * Spreads 1000 animated rigs in front of a camera once, then measures a whole frame: running the
 * scene and drawing it into a reused list. The number of quads is returned as the result.
 */
using System.Numerics;
using BenchmarkDotNet.Attributes;
using Emberwatch.Engine;

namespace Benchmarks;

/// <summary>A frame with 1000 animated monsters of nine kinds, all of them visible, including rendering to quads.</summary>
[MemoryDiagnoser]
public class RigBenchmark
{
    private static readonly string[] s_monsterNames = ["wolf", "rat", "slime", "swamp_witch", "boss_bear", "skeleton", "owl_hunter", "bat", "stone_golem"];

    private readonly DrawList _drawList = new();

    [GlobalSetup]
    public void Setup()
    {
        BenchmarkSetup.Start();
        new SceneObject("camera").Add<Camera>();
        var random = new Random(1);
        for (var i = 0; i < 1000; i++)
        {
            // The positions cover x from -4.5 to 4.5 and y from -8 to 8.
            var monster = new SceneObject("creature") { LocalPosition = new Vector2(random.NextSingle() * 9 - 4.5f, random.NextSingle() * 16 - 8) };
            // The kinds take turns, so 1000 monsters make 112 wolves and 111 of every other kind.
            monster.Add(new RigView { Rig = "Monster/" + s_monsterNames[i % s_monsterNames.Length], SortByY = true, Shadow = Assets.FindSprite("UI.shadow") });
            monster.Add(new Animator { DefaultState = "move", RandomizeStartTime = true });
        }
    }

    [Benchmark]
    public int RunFrame()
    {
        HeadlessHost.RunFrames();
        Renderer.Draw(_drawList);
        return _drawList.QuadCount;
    }
}
