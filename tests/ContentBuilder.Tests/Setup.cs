// Assets and tables are static, so tests must not run in parallel.
[assembly: CollectionBehavior(DisableTestParallelization = true)]
