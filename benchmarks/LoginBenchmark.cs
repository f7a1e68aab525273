using BenchmarkDotNet.Attributes;
using Emberwatch.Engine;
using HVT;

namespace Benchmarks;

/// <summary>Login of an existing player until all lobby data is loaded, with local services. Target: at most 150 ms.</summary>
public class LoginBenchmark
{
    [GlobalSetup]
    public void Begin()
    {
        Fresh.BeginWithServices();
        HeadlessHost.Finish(Table.LoadAsync());
        ServerManager.Server = new PlayerServer();
        LoginToLoaded();
        // Give the player a lot of equipment, like an advanced one.
        Player.Add([.. Table.Equip.Values.SelectMany(static row => Enumerable.Repeat(new ItemData(row.key_number, 1, EItemType.Equip), 3))]);
        HeadlessHost.Finish(Player.DbContext.SaveChanges(false));
    }

    [GlobalCleanup]
    public void End() => Fresh.EndWithServices();

    /// <summary>How long change detection blocks a frame when nothing has changed. Target: at most 4 ms.</summary>
    [Benchmark]
    public int LookForChanges() => HeadlessHost.Finish(Player.DbContext.SaveChanges(false));

    [Benchmark]
    public int LoginToLoaded()
    {
        HeadlessHost.Finish(ServerManager.Server.Connect());
        if (!HeadlessHost.Finish(ServerManager.Server.LogIn()) || !HeadlessHost.Finish(Player.LoadServerData()))
            throw new InvalidOperationException("The player was not let in.");
        return Player.Equipment.Inventory.Count;
    }
}
