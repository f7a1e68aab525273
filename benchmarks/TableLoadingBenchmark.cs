using System.Diagnostics;
using Emberwatch.Engine;
using HVT;

namespace Benchmarks;

/// <summary>Measures the first loading of all master tables, as at the start of the game. Target: at most 150 ms.</summary>
internal static class TableLoadingBenchmark
{
    public static void Measure()
    {
        if (!Assets.Mount())
            throw new InvalidOperationException("Build the game first: its content is missing.");
        var clock = Stopwatch.StartNew();
        Table.LoadAsync().Wait();
        Console.WriteLine($"All tables were loaded after {clock.ElapsedMilliseconds} ms.");
    }
}
