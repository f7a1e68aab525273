namespace HVT;

/// <summary>
/// Simulates a regular player who makes no in-app purchases, and prints the progress of each day. Values after a slash are
/// the design targets. Battles are won at random, with a probability that depends on the hero's strength.
/// <code>
/// days 30 seed=1 battles=8
///     live                   an AutoPlayer plays the battles for new stages; a month takes about five minutes
///     ledger=5               prints income and expenses every 5 days
///     tables=content/tables  reads the table rows from source files, to test changes without a build
/// days 40 seeds=20 jobs=8    simulates 20 players, 8 at a time, and prints a summary
///     each                   prints every battle for a new stage
/// </code>
/// </summary>
internal static class DaysCommand
{
    public static bool Run(string[] args)
    {
        if (args is not ["days", var days, .. var more])
            return false;
        SystemLibraries.RequireFontconfig();
        var options = new CommandOptions(more);
        if (options.Has("seeds"))
            MonthsSummary.Print(WorkerProcesses.Run<StageAttempt>(
                Enumerable.Range(options.GetInt("seed", 1), options.GetInt("seeds", 1)).Select(seed => (string[])["days", days, .. more.Where(static it => !it.StartsWith("seed")), $"seed={seed}", "worker"]),
                options.GetInt("jobs", Math.Max(1, Environment.ProcessorCount / 2))), options.GetInt("seeds", 1), options.Has("each"));
        else
            Simulate(int.Parse(days), options);
        return true;
    }

    private static void Simulate(int days, CommandOptions options)
    {
        using var folder = new TemporaryPlayerFolder();
        Log.Sink = static (level, where, what) =>
        {
            if (level != LogLevel.Info)
                Console.WriteLine($"{where}: {what}");
        };
        HeadlessHost.Reset();
        if (options.Has("tables"))
            Table.LoadFromJson(options.GetText("tables"));
        else
            HeadlessHost.RunUntilCompleted(Table.LoadAsync());
        // Loading takes a varying number of frames. Restart the game time, so that equal seeds give equal results.
        HeadlessHost.Reset();
        var clock = new ManualClock(new DateTimeOffset(2026, 3, 2, 8, 0, 0, TimeSpan.Zero)); // a Monday, because dungeons depend on the weekday
        ServerTime.Clock = clock;
        ServerManager.Server = new InMemoryServer();
        Player.SetDefaultErrorHandler(static error => throw new InvalidOperationException($"The action failed: {error}."));
        GlobalRandom.Seed(options.GetInt("seed", 1));
        HeadlessHost.RunUntilCompleted(GameManager.Instance.Initialize());

        var player = new SimulatedPlayer(clock, options.GetInt("seed", 1), options.Has("live"));
        var ledgerInterval = options.GetInt("ledger", int.MaxValue);
        if (!options.Has("worker"))
            Console.WriteLine("day  level     hero  gear rank/level  gold earned  left    gems earned  left  stage         won    damage         health         guide mission      unlocked");
        for (var day = 1; day <= days; day++)
        {
            var (gold, gems, previousAttempts) = (player.Ledger.GetIncome("gold"), player.Ledger.GetIncome("gem"), player.Attempts.Count);
            player.SimulateDay(options.GetInt("battles", 8));
            if (options.Has("worker"))
                player.Attempts.Skip(previousAttempts).ToList().ForEach(WorkerProcesses.SendResult);
            else
                PrintDay(day, player, player.Attempts[previousAttempts..], player.Ledger.GetIncome("gold") - gold, player.Ledger.GetIncome("gem") - gems);
            if (day % ledgerInterval == 0)
                player.Ledger.PrintAndReset(ledgerInterval);
        }
    }

    private static void PrintDay(int day, SimulatedPlayer player, List<StageAttempt> attempts, long gold, long gems)
    {
        var plan = ProgressPlan.ForDay(day + 1); // the day is over: compare with the plan for the next morning
        var (stats, gear) = (player.Stats, Player.Equipment.EquippedItems);
        Console.WriteLine(
            $"{day,3}  {$"{Player.OutgamePlayer.Level}/{plan.PlayerLevel:0}",-8}  {player.Hero.Level,4}  {gear.Average(static it => (int)it.Rank),9:0.0} / {gear.Average(static it => it.Level),-4:0}"
            + $"  {gold,11:N0}  {Player.Currency.Get(CurrencyKey.Gold),-6}  {gems,11}  {Player.Currency.Get(CurrencyKey.Gem),-4}"
            + $"  {$"{MonthsSummary.FormatStage(BattleSimulator.NextStage)}/{MonthsSummary.FormatStage(BattleSimulator.FirstStage - 1 + (int)MathF.Round(plan.StageNumber))}",-12}  {$"{attempts.Count(static it => it.IsWon)}/{attempts.Count}",-5}"
            + $"  {$"{stats.Damage:N0}/{plan.Damage:N0}",-13}  {$"{stats.Health:N0}/{plan.Health:N0}",-13}  {DescribeGuideMission(),-17}  {string.Join(", ", player.UnlockedFeatures)}");
    }

    private static string DescribeGuideMission() => FreeRewards.CurrentGuideMission is { } row ? $"{row.mission_type.ToString()["achieve_".Length..]} {row.param1}" : "";
}
