namespace HVT;

/// <summary>Many months in one page of text.</summary>
internal static class MonthsSummary
{
    private const int Patience = 3; // days before one beacon

    public static void Print(List<BeaconTry> tries, int asked, bool each)
    {
        var months = tries.GroupBy(static it => it.Seed).OrderBy(static it => it.Key).ToList();
        if (months.Count < asked)
            Console.WriteLine($"{asked - months.Count} months broke off without a word");
        if (months.Count == 0)
            return;
        if (each)
            foreach (var it in months.SelectMany(static it => it))
                Console.WriteLine($"month {it.Seed} day {it.Day} {Name(it.Beacon)} {(it.Won ? "won" : "lost")} strength {it.Strength:0.00} damage {it.Damage:0} health {it.Health:0} weapon {it.Weapon}");
        var waits = tries.GroupBy(static it => (it.Seed, it.Beacon)).Select(static it => (it.Key.Seed, it.Key.Beacon, Days: it.Max(static one => one.Day) - it.Min(static one => one.Day))).ToList();
        foreach (var month in months)
        {
            var (wait, end) = (waits.Where(it => it.Seed == month.Key).MaxBy(static it => it.Days), month.FirstOrDefault(static it => it.Beacon == PlayedBattles.LastBeacon && it.Won));
            Console.WriteLine($"month {month.Key,3}: {month.Count(),4} tries, {(end is null ? $"stands before {Name(month.Max(static it => it.Beacon))}" : $"the last beacon burns on day {end.Day}"),-34}; longest stand {wait.Days} days, before {Name(wait.Beacon)}");
        }
        var ends = months.ConvertAll(static month => month.FirstOrDefault(static it => it.Beacon == PlayedBattles.LastBeacon && it.Won)?.Day ?? int.MaxValue).Order().ToList();
        Console.WriteLine($"\nHalf of them have lit all beacons by day {(ends[ends.Count / 2] is < int.MaxValue and var day ? day : "-")}; in {waits.GroupBy(static it => it.Seed).Count(static it => it.Max(static one => one.Days) <= Patience)} of {months.Count} nobody stands longer than {Patience} days before one.\n");
        Console.WriteLine("beacon  first day  strength  tries   won  longest stand");
        foreach (var it in tries.GroupBy(static it => it.Beacon).OrderBy(static it => it.Key))
        {
            var first = it.GroupBy(static one => one.Seed).Select(static one => one.First()).ToList();
            Console.WriteLine($"{Name(it.Key),-6}{first.Average(static one => one.Day),11:0.0}{first.Average(static one => one.Strength),10:0.00}{(float)it.Count() / first.Count,7:0.0}{it.Average(static one => one.Won ? 1 : 0),6:0%}{waits.Where(wait => wait.Beacon == it.Key).Max(static wait => wait.Days),15}");
        }
    }

    public static string Name(int beacon) => beacon > PlayedBattles.LastBeacon ? "all" : $"{(beacon - PlayedBattles.FirstBeacon) / 10 + 1}-{(beacon - PlayedBattles.FirstBeacon) % 10 + 1}";
}
