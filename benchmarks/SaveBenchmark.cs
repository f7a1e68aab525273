using BenchmarkDotNet.Attributes;
using Emberwatch.Engine;
using HVT;
using Qel.Common.Network;
using Qels.Common.Proto.Api;

namespace Benchmarks;

/// <summary>A player's whole save, from the call to the answer: 19 documents, committed to the disk. At most 5 ms.</summary>
public class SaveBenchmark
{
    private const int Documents = 19;
    private SaveRequestData[] _save = [];

    [GlobalSetup]
    public void LogIn()
    {
        Fresh.BeginWithServices();
        HeadlessHost.Finish(SignIn.ConnectAsync());
        if (!HeadlessHost.Finish(SignIn.LogInAsync()))
            throw new InvalidOperationException("The player was not let in.");
        // Most documents are small, the equipment and the missions of a late player are not.
        _save = [.. Enumerable.Range(0, Documents).Select(static i => new SaveRequestData
        {
            MainCategory = $"Category{i}",
            SubCategory = "none",
            Data = "[" + string.Join(',', Enumerable.Range(0, 4 + i * i).Select(static key => $"{{\"key\":{key},\"level\":{key * 7 % 50},\"count\":{key * 31 % 977}}}")) + "]",
        })];
    }

    [GlobalCleanup]
    public void End() => Fresh.EndWithServices();

    [Benchmark]
    public SaveResponse? Save() => HeadlessHost.Finish(Api.Data.SaveAsync(_save)).Response;
}
