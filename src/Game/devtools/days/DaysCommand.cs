namespace HVT;

/// <summary>
/// Simulates a regular player who makes no in-app purchases, and prints the progress of each day:
/// <code>
/// days 30 seed=1 battles=8 ledger=5 tables=content/tables live
/// </code>
/// All costs and rewards follow the rules of the game. The results of battles are random, with the planned probability.
/// With "live", each battle for the next stage is really played, with the heroes and equipment of that day. Values after
/// a slash are the planned ones. "ledger=5" prints income and expenses every 5 days. "tables" reads table rows from
/// source files, to test changes without a build.
/// <code>
/// days 40 seeds=20 jobs=8 live each
/// </code>
/// Simulates several players in parallel, and prints a summary. "each" prints every battle for the next stage. With
/// "live", a month takes about five minutes.
/// </summary>
internal static class DaysCommand
{
    public static bool Run(string[] args)
    {
        if (args is not ["days", var days, .. var more])
            return false;
        MissingLibrary.AskForFontconfig();
        var options = new CommandOptions(more);
        if (options.Has("seeds"))
            MonthsSummary.Print(Workers.Run<BeaconTry>(
                Enumerable.Range(options.Number("seed", 1), options.Number("seeds", 1)).Select(seed => (string[])["days", days, .. more.Where(static it => !it.StartsWith("seed")), $"seed={seed}", "told"]),
                options.Number("jobs", Math.Max(1, Environment.ProcessorCount / 2))), options.Number("seeds", 1), options.Has("each"));
        else
            Live(int.Parse(days), options);
        return true;
    }

    private static void Live(int days, CommandOptions options)
    {
        using var folder = new PlayerFolder();
        Log.Sink = static (level, where, what) =>
        {
            if (level != LogLevel.Info)
                Console.WriteLine($"{where}: {what}");
        };
        HeadlessHost.Begin();
        if (options.Has("tables"))
            Table.LoadPlain(options.Text("tables"));
        else
            HeadlessHost.Finish(Table.LoadAsync());
        // Reset the engine, because loading takes a varying number of frames: equal seeds must give equal results.
        HeadlessHost.Begin();
        var clock = new HandClock(new DateTimeOffset(2026, 3, 2, 8, 0, 0, TimeSpan.Zero)); // a Monday
        ServerTime.Clock = clock;
        ServerManager.Server = new MemoryServer();
        Player.SetDefaultErrorHandler(static error => throw new InvalidOperationException($"Refused: {error}."));
        GlobalRandom.Seed(options.Number("seed", 1));
        HeadlessHost.Finish(GameManager.Instance.Initialize());

        var player = new SteadyPlayer(clock, options.Number("seed", 1), options.Has("live"));
        var page = options.Number("ledger", int.MaxValue);
        if (!options.Has("told"))
            Console.WriteLine("day  level     hero  gear rank/level  gold earned  left    gems earned  left  beacon        won    damage         health         guide asks         opened");
        for (var day = 1; day <= days; day++)
        {
            var (gold, gems, tried) = (player.Ledger.Brought("gold"), player.Ledger.Brought("gem"), player.Tries.Count);
            player.LiveDay(options.Number("battles", 8));
            if (options.Has("told"))
                player.Tries.Skip(tried).ToList().ForEach(Workers.Tell);
            else
                Tell(day, player, player.Tries[tried..], player.Ledger.Brought("gold") - gold, player.Ledger.Brought("gem") - gems);
            if (day % page == 0)
                player.Ledger.Close(page);
        }
    }

    private static void Tell(int day, SteadyPlayer player, List<BeaconTry> tries, long gold, long gems)
    {
        var plan = SteadyPlan.OfDay(day + 1); // the plan is for the start of a day, but this is the end
        var (now, gear) = (player.Strength, Player.Equipment.EquippedItems);
        Console.WriteLine(
            $"{day,3}  {$"{Player.OutgamePlayer.Level}/{plan.Watch:0}",-8}  {player.Hero.Level,4}  {gear.Average(static it => (int)it.Rank),9:0.0} / {gear.Average(static it => it.Level),-4:0}"
            + $"  {gold,11:N0}  {Player.Currency.Get(CurrencyKey.Gold),-6}  {gems,11}  {Player.Currency.Get(CurrencyKey.Gem),-4}"
            + $"  {$"{MonthsSummary.Name(PlayedBattles.NextBeacon)}/{MonthsSummary.Name(PlayedBattles.FirstBeacon - 1 + (int)MathF.Round(plan.Beacon))}",-12}  {$"{tries.Count(static it => it.Won)}/{tries.Count}",-5}"
            + $"  {$"{now.Damage:N0}/{plan.Damage:N0}",-13}  {$"{now.Health:N0}/{plan.Health:N0}",-13}  {Guide(),-17}  {string.Join(", ", player.Opened)}");
    }

    private static string Guide() => Gifts.GuidesWish is { } row ? $"{row.mission_type.ToString()["achieve_".Length..]} {row.param1}" : "";
}
