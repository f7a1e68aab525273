using BenchmarkDotNet.Configs;
using BenchmarkDotNet.Jobs;
using BenchmarkDotNet.Running;
using BenchmarkDotNet.Toolchains.InProcess.Emit;

// "tables" measures a start, which no process has twice. All else is named by a filter, or runs one after the other.
if (args is ["tables"])
    Benchmarks.TableLoading.Measure();
else
    // In this process: a project of its own for each run would build the game with all its content again.
    BenchmarkSwitcher.FromAssembly(typeof(Benchmarks.Marker).Assembly).Run(
        args.Length == 0 ? ["--filter", "*"] : args, DefaultConfig.Instance.AddJob(Job.ShortRun.WithToolchain(InProcessEmitToolchain.Instance)));
