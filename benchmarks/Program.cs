BenchmarkDotNet.Running.BenchmarkSwitcher.FromAssembly(typeof(Benchmarks.Marker).Assembly).Run(args);
