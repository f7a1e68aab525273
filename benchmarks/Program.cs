using BenchmarkDotNet.Configs;
using BenchmarkDotNet.Jobs;
using BenchmarkDotNet.Running;
using BenchmarkDotNet.Toolchains.InProcess.Emit;

// "tables" measures the first loading of the tables, so it needs a new process each time. Any other arguments are passed to
// BenchmarkDotNet; without arguments, all benchmarks run.
if (args is ["tables"])
    Benchmarks.TableLoadingBenchmark.Measure();
else
    // Run in this process. By default, BenchmarkDotNet creates a project
    // for each run, which would build the game and its content again.
    BenchmarkSwitcher.FromAssembly(typeof(Benchmarks.Marker).Assembly).Run(
        args.Length == 0 ? ["--filter", "*"] : args, DefaultConfig.Instance.AddJob(Job.ShortRun.WithToolchain(InProcessEmitToolchain.Instance)));
