using BenchmarkDotNet.Attributes;
using Emberwatch.Engine;
using HVT;

namespace Benchmarks;

/// <summary>From the login of a player who has been here before to the whole state of the lobby, on the loopback: at most 150 ms.</summary>
public class LoginBenchmark
{
    [GlobalSetup]
    public void Begin()
    {
        Fresh.BeginWithServices();
        HeadlessHost.Finish(Table.LoadAsync());
        ServerManager.Server = new PlayerServer();
        LoginToLoaded();
        // A late player: every hero, and a bag full of equipment.
        Player.Add([.. Table.Equip.Values.SelectMany(static row => Enumerable.Repeat(new ItemData(row.key_number, 1, EItemType.Equip), 3))]);
        HeadlessHost.Finish(Player.DbContext.SaveChanges(false));
    }

    [GlobalCleanup]
    public void End() => Fresh.EndWithServices();

    /// <summary>What every action costs the frame in which it is saved: at most 4 ms.</summary>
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
