using BenchmarkDotNet.Attributes;
using Emberwatch.Engine;
using HVT;

namespace Benchmarks;

/// <summary>The inventory screen with 500 pieces of equipment. Target: a small part of the 16.7 ms of a frame.</summary>
[MemoryDiagnoser]
public class BagBenchmark
{
    private readonly DrawList _list = new();
    private Canvas_EquipMain _gear = null!;
    private float _way = 1;

    [GlobalSetup]
    public void Begin()
    {
        Fresh.Begin();
        ServerManager.Server = new MemoryServer();
        HeadlessHost.Finish(GameManager.Instance.Initialize());
        var rows = Table.Equip.Values.ToList();
        Player.Equipment.AddItemsToInventory([.. Enumerable.Range(0, 500).Select(i => new EquipmentData(rows[i % rows.Count].key_number) { level = 1 + i % 9 })]);
        _gear = UiManager.Get<Canvas_EquipMain>();
        Open();
        HeadlessHost.Frames(20); // wait until the list has created all its cells
    }

    /// <summary>A frame while the list scrolls at high speed.</summary>
    [Benchmark]
    public void Scroll()
    {
        if (_gear.scroll_inv.VerticalPosition is <= 0.02f or >= 0.98f)
            _way = _gear.scroll_inv.VerticalPosition < 0.5f ? 1 : -1;
        _gear.scroll_inv.Velocity = new(0, -_way * 3000);
        HeadlessHost.Frames();
        Renderer.Draw(_list);
    }

    [Benchmark]
    public void Open()
    {
        _gear.HideImmediate();
        _gear.Show();
        HeadlessHost.Frames();
        Renderer.Draw(_list);
    }
}
