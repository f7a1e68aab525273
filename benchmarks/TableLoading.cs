using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Engines;
using Emberwatch.Engine;
using HVT;

namespace Benchmarks;

/// <summary>All master tables from their packed form. Measured as at the start of the game, once in a fresh process: at most 150 ms.</summary>
[SimpleJob(RunStrategy.ColdStart, launchCount: 10, warmupCount: 0, iterationCount: 1)]
public class TableLoading
{
    [GlobalSetup]
    public void Mount()
    {
        if (!Assets.Mount())
            throw new InvalidOperationException("Build the game first: its content is missing.");
    }

    [Benchmark]
    public Task Load() => Table.LoadAsync();
}
