using BenchmarkDotNet.Attributes;
using Emberwatch.Engine;
using HVT;

namespace Benchmarks;

/// <summary>The inventory screen with 500 pieces of equipment. Target: well below 16.7 ms, the duration of a frame.</summary>
[MemoryDiagnoser]
public class InventoryBenchmark
{
    private readonly DrawList _drawList = new();
    private Canvas_EquipMain _screen = null!;
    private float _scrollDirection = 1;

    [GlobalSetup]
    public void Setup()
    {
        BenchmarkSetup.Start();
        ServerManager.Server = new InMemoryServer();
        HeadlessHost.RunUntilCompleted(GameManager.Instance.Initialize());
        var rows = Table.Equip.Values.ToList();
        Player.Equipment.AddItemsToInventory([.. Enumerable.Range(0, 500).Select(i => new EquipmentData(rows[i % rows.Count].key_number) { level = 1 + i % 9 })]);
        _screen = UiManager.Get<Canvas_EquipMain>();
        Open();
        HeadlessHost.RunFrames(20); // wait until the list has created all its cells
    }

    /// <summary>Renders a frame while the list scrolls at high speed.</summary>
    [Benchmark]
    public void Scroll()
    {
        if (_screen.scroll_inv.VerticalPosition is <= 0.02f or >= 0.98f)
            _scrollDirection = _screen.scroll_inv.VerticalPosition < 0.5f ? 1 : -1;
        _screen.scroll_inv.Velocity = new(0, -_scrollDirection * 3000);
        HeadlessHost.RunFrames();
        Renderer.Draw(_drawList);
    }

    [Benchmark]
    public void Open()
    {
        _screen.HideImmediate();
        _screen.Show();
        HeadlessHost.RunFrames();
        Renderer.Draw(_drawList);
    }
}
