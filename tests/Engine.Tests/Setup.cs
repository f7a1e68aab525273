// The engine's state is static, as there is one game per process: tests must not run in parallel.
[assembly: CollectionBehavior(DisableTestParallelization = true)]
