// Assets and tables are one for the process, as in the game.
[assembly: CollectionBehavior(DisableTestParallelization = true)]
