using BenchmarkDotNet.Attributes;
using Emberwatch.Engine;
using HVT;

namespace Benchmarks;

/// <summary>Login of an existing player until all lobby data is loaded, with local services. Target: at most 150 ms.</summary>
public class LoginBenchmark
{
    [GlobalSetup]
    public void Setup()
    {
        BenchmarkSetup.StartWithServices();
        HeadlessHost.RunUntilCompleted(Table.LoadAsync());
        ServerManager.Server = new PlayerServer();
        LogInAndLoad();
        // Give the player as much equipment as an advanced player has.
        Player.Add([.. Table.Equip.Values.SelectMany(static row => Enumerable.Repeat(new ItemData(row.key_number, 1, EItemType.Equip), 3))]);
        HeadlessHost.RunUntilCompleted(Player.DbContext.SaveChanges(false));
    }

    [GlobalCleanup]
    public void End() => BenchmarkSetup.EndWithServices();

    /// <summary>
    /// Saves when nothing has changed, to measure how long change detection blocks a frame. Target: at most 4 ms.
    /// </summary>
    [Benchmark]
    public int SaveWithoutChanges() => HeadlessHost.RunUntilCompleted(Player.DbContext.SaveChanges(false));

    [Benchmark]
    public int LogInAndLoad()
    {
        HeadlessHost.RunUntilCompleted(ServerManager.Server.Connect());
        if (!HeadlessHost.RunUntilCompleted(ServerManager.Server.LogIn()) || !HeadlessHost.RunUntilCompleted(Player.LoadServerData()))
            throw new InvalidOperationException("The login failed.");
        return Player.Equipment.Inventory.Count;
    }
}
