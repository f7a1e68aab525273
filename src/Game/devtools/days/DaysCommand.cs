using Emberwatch.Engine;

namespace HVT;

/// <summary>
/// Lives the days of a steady player, who buys nothing with money, and tells how each of them ends:
/// <code>
/// days 30 seed=1 battles=8 ledger=5 tables=content/tables
/// </code>
/// All goods come and go by the rules of the game; only the battles are decided by chance, as the design expects them to go.
/// Behind a slash stands what it plans for that day. "ledger" tells every so many days where each good came from and
/// went to; "tables" takes the rows from plain files, so that a change can be tried before anything is built.
/// </summary>
internal static class DaysCommand
{
    public static bool Run(string[] args)
    {
        if (args is not ["days", var days, .. var more])
            return false;
        var options = new CommandOptions(more);
        using var folder = new PlayerFolder();
        Log.Sink = static (level, where, what) =>
        {
            if (level != LogLevel.Info)
                Console.WriteLine($"{where}: {what}");
        };
        HeadlessHost.Begin();
        if (options.Has("tables"))
            Table.LoadPlain(options.Text("tables"));
        var clock = new HandClock(new DateTimeOffset(2026, 3, 2, 8, 0, 0, TimeSpan.Zero)); // a Monday
        ServerTime.Clock = clock;
        ServerManager.Server = new MemoryServer();
        Player.SetDefaultErrorHandler(static error => throw new InvalidOperationException($"Refused: {error}."));
        GlobalRandom.Seed(options.Number("seed", 1));
        HeadlessHost.Finish(GameManager.Instance.Initialize());

        Console.WriteLine("day  level     hero  gear rank/level  gold earned  left    gems earned  left  beacon        won    damage         health         guide asks         opened");
        SteadyPlayer.Live = options.Has("live");
        LiveBattle.SeedBase = options.Number("seed", 1);
        var player = new SteadyPlayer(clock);
        var page = options.Number("ledger", int.MaxValue);
        for (var day = 1; day <= int.Parse(days); day++)
        {
            var (gold, gems) = (player.Ledger.Brought("gold"), player.Ledger.Brought("gem"));
            player.LiveDay(options.Number("battles", 8));
            Tell(day, player, player.Ledger.Brought("gold") - gold, player.Ledger.Brought("gem") - gems);
            if (day % options.Number("heroes", 1000) == 0)
                Console.WriteLine("    heroes " + string.Join(", ", Player.Character.CharacterCaches.Select(static it => $"{it.Key} rank {(it.Unlocked ? it.Rank : 0)} level {it.Level} tokens {Player.Currency.Get(it.Info.piece_currency)} damage {it.CreateFullStatus().GetValue(EStat.Damage):0} health {it.CreateFullStatus().GetValue(EStat.MaxHp):0}")) + $"; vigil {Player.Challenge_Survival.CompletedStep}");
            if (day % page == 0)
                player.Ledger.Close(page);
        }
        return true;
    }

    private static void Tell(int day, SteadyPlayer player, long gold, long gems)
    {
        var plan = DaysPlan.OfDay(day + 1); // its evening is the next one's morning
        var strength = HeroStrength.At(PlayedBattles.FirstBeacon - 1 + (int)MathF.Round(plan.Beacon));
        var (now, gear) = (player.Strength, Player.Equipment.EquippedItems);
        Console.WriteLine(
            $"{day,3}  {$"{Player.OutgamePlayer.Level}/{plan.Level:0}",-8}  {player.Hero.Level,4}  {gear.Average(static it => (int)it.Rank),9:0.0} / {gear.Average(static it => it.Level),-4:0}"
            + $"  {gold,11:N0}  {Player.Currency.Get(CurrencyKey.Gold),-6}  {gems,11}  {Player.Currency.Get(CurrencyKey.Gem),-4}"
            + $"  {$"{Name(PlayedBattles.NextBeacon)}/{Name(PlayedBattles.FirstBeacon - 1 + (int)MathF.Round(plan.Beacon))}",-12}  {$"{player.Won}/{player.Played}",-5}"
            + $"  {$"{now.Damage:N0}/{strength.Damage:N0}",-13}  {$"{now.Health:N0}/{strength.Health:N0}",-13}  {Guide(),-17}  {string.Join(", ", player.Opened)}");
    }

    private static string Guide() => Gifts.GuidesWish is { } row ? $"{row.mission_type.ToString()["achieve_".Length..]} {row.param1}" : "";

    private static string Name(int stage) => stage > PlayedBattles.LastBeacon ? "all" : $"{Table.Stage[stage].chapter_num}-{Table.Stage[stage].stage_num}";
}
