namespace HVT;

/// <summary>Prints the statistics of many simulated months.</summary>
internal static class MonthsSummary
{
    private const int Patience = 3; // acceptable number of days without progress

    public static void Print(List<BeaconTry> tries, int asked, bool each)
    {
        var months = tries.GroupBy(static it => it.Seed).OrderBy(static it => it.Key).ToList();
        if (months.Count < asked)
            Console.WriteLine($"{asked - months.Count} months broke off without a word");
        if (months.Count == 0)
            return;
        if (each)
            foreach (var it in months.SelectMany(static it => it))
                Console.WriteLine($"month {it.Seed} day {it.Day} {Name(it.Beacon)} {(it.Won ? "won" : "lost")}"
                + $" strength {it.Strength:0.00} damage {it.Damage:0} health {it.Health:0} weapon {it.Weapon}");
        var waits = months.SelectMany(Waits).ToList();
        foreach (var month in months)
        {
            var (wait, end) = (waits.Where(it => it.Seed == month.Key).MaxBy(static it => it.Days), month.FirstOrDefault(static it => it.Beacon == PlayedBattles.LastBeacon && it.Won));
            Console.WriteLine($"month {month.Key,3}: {month.Count(),4} tries, {(end is null ? $"stands before {Name(month.Max(static it => it.Beacon))}" : $"the last beacon burns on day {end.Day}"),-34}"
                + $"; longest stand {wait.Days} days, before {Name(wait.Beacon)}");
        }
        var ends = months.ConvertAll(static month => month.FirstOrDefault(static it => it.Beacon == PlayedBattles.LastBeacon && it.Won)?.Day ?? int.MaxValue).Order().ToList();
        int Patient(Func<Wait, int> days) => waits.GroupBy(static it => it.Seed).Count(month => month.Max(days) <= Patience);
        Console.WriteLine($"\nHalf of them have lit all beacons by day {(ends[ends.Count / 2] is < int.MaxValue and var day ? day : "-")}"
            + $"; from the first try to the light it takes at most {Patience} days in {Patient(static it => it.Days)} of {months.Count},"
            + $" and at most {Patience} days in a row go without a new light in {Patient(static it => it.Dark)}.\n");
        Console.WriteLine("beacon  first day  strength  tries   won  longest stand");
        foreach (var it in tries.GroupBy(static it => it.Beacon).OrderBy(static it => it.Key))
        {
            var first = it.GroupBy(static one => one.Seed).Select(static one => one.First()).ToList();
            Console.WriteLine($"{Name(it.Key),-6}{first.Average(static one => one.Day),11:0.0}{first.Average(static one => one.Strength),10:0.00}"
                + $"{(float)it.Count() / first.Count,7:0.0}{it.Average(static one => one.Won ? 1 : 0),6:0%}"
                + $"{waits.Where(wait => wait.Beacon == it.Key).Max(static wait => wait.Days),15}");
        }
    }

    /// <param name="Days">Days from the first attempt to the victory.</param>
    /// <param name="Dark">Full days without a new cleared stage.</param>
    private readonly record struct Wait(int Seed, int Beacon, int Days, int Dark);

    private static IEnumerable<Wait> Waits(IGrouping<int, BeaconTry> month)
    {
        var before = 0;
        foreach (var tries in month.GroupBy(static it => it.Beacon))
        {
            var last = tries.Last();
            yield return new(month.Key, tries.Key, last.Day - tries.First().Day, Math.Max(0, last.Day - before - (last.Won ? 1 : 0)));
            before = last.Day;
        }
    }

    public static string Name(int beacon) => beacon > PlayedBattles.LastBeacon ? "all" : $"{(beacon - PlayedBattles.FirstBeacon) / 10 + 1}-{(beacon - PlayedBattles.FirstBeacon) % 10 + 1}";
}
