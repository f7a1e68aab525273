using System.Diagnostics;
using Emberwatch.Engine;
using HVT;

namespace Benchmarks;

/// <summary>All master tables from their packed form, as the start of the game finds them: in a fresh process, once. At most 150 ms.</summary>
internal static class TableLoading
{
    public static void Measure()
    {
        if (!Assets.Mount())
            throw new InvalidOperationException("Build the game first: its content is missing.");
        var clock = Stopwatch.StartNew();
        Table.LoadAsync().Wait();
        Console.WriteLine($"All tables are there after {clock.ElapsedMilliseconds} ms.");
    }
}
