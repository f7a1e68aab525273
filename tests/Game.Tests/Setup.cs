// The world is one for the process, as in the game: tests that step it take turns.
[assembly: CollectionBehavior(DisableTestParallelization = true)]
