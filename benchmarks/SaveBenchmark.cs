using BenchmarkDotNet.Attributes;
using Emberwatch.Engine;
using HVT;
using Qel.Common.Network;
using Qels.Common.Proto.Api;

namespace Benchmarks;

/// <summary>Saving all 19 documents of a player, from the call to the response. Target: at most 5 ms.</summary>
public class SaveBenchmark
{
    private const int DocumentCount = 19;
    private SaveRequestData[] _documents = [];

    [GlobalSetup]
    public void Setup()
    {
        BenchmarkSetup.StartWithServices();
        HeadlessHost.RunUntilCompleted(SignIn.ConnectAsync());
        if (!HeadlessHost.RunUntilCompleted(SignIn.LogInAsync()))
            throw new InvalidOperationException("The login failed.");
        // Most documents are small, but the equipment and missions of an advanced player are large.
        _documents = [.. Enumerable.Range(0, DocumentCount).Select(static i => new SaveRequestData
        {
            MainCategory = $"Category{i}",
            SubCategory = "none",
            Data = "[" + string.Join(',', Enumerable.Range(0, 4 + i * i).Select(static key => $"{{\"key\":{key},\"level\":{key * 7 % 50},\"count\":{key * 31 % 977}}}")) + "]",
        })];
    }

    [GlobalCleanup]
    public void End() => BenchmarkSetup.EndWithServices();

    [Benchmark]
    public SaveResponse? Save() => HeadlessHost.RunUntilCompleted(Api.Data.SaveAsync(_documents)).Response;
}
