using BenchmarkDotNet.Attributes;
using Emberwatch.Engine;

namespace Benchmarks;

/// <summary>Opening and displaying a screen with about 60 widgets and 60 texts.</summary>
[MemoryDiagnoser]
public class ScreenBenchmark
{
    private readonly DrawList _drawList = new();
    private SceneObject _canvas = null!;
    private SceneObject? _opened;

    [GlobalSetup]
    public void Setup()
    {
        BenchmarkSetup.Start();
        _canvas = new SceneObject("Canvas").Add<Canvas>().Object;
        Template.Create("Dev/Widgets", _canvas);
        DrawUnchangedFrame();
    }

    /// <summary>Renders a frame in which nothing changes.</summary>
    [Benchmark]
    public void DrawUnchangedFrame()
    {
        HeadlessHost.RunFrames();
        Renderer.Draw(_drawList);
    }

    /// <summary>Opens the screen and renders its first frame, including layout. Destroys the previous instance first.</summary>
    [Benchmark]
    public void Open()
    {
        _opened?.DestroyNow();
        _opened = Template.Create("Dev/Widgets", _canvas);
        DrawUnchangedFrame();
    }
}
