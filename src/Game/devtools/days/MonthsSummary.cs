namespace HVT;

/// <summary>Prints the statistics of many simulated months.</summary>
internal static class MonthsSummary
{
    private const int MaxStuckDays = 3; // longest acceptable time without progress, in days

    public static void Print(List<StageAttempt> attempts, int requestedCount, bool printAttempts)
    {
        var months = attempts.GroupBy(static it => it.Seed).OrderBy(static it => it.Key).ToList();
        if (months.Count < requestedCount)
            Console.WriteLine($"{requestedCount - months.Count} runs crashed");
        if (months.Count == 0)
            return;
        if (printAttempts)
            foreach (var it in months.SelectMany(static it => it))
                Console.WriteLine($"seed {it.Seed} day {it.Day} {FormatStage(it.Stage)} {(it.IsWon ? "won" : "lost")}"
                + $" strength {it.StatsRatio:0.00} damage {it.Damage:0} health {it.Health:0} weapon {it.Weapon}");
        var stuckPeriods = months.SelectMany(GetStuckPeriods).ToList();
        foreach (var month in months)
        {
            var (longestPeriod, end) = (stuckPeriods.Where(it => it.Seed == month.Key).MaxBy(static it => it.Days), month.FirstOrDefault(static it => it.Stage == BattleSimulator.LastStage && it.IsWon));
            Console.WriteLine($"seed {month.Key,3}: {month.Count(),4} tries, {(end is null ? $"reached {FormatStage(month.Max(static it => it.Stage))}" : $"cleared the last stage on day {end.Day}"),-34}"
                + $"; stuck for up to {longestPeriod.Days} days, at {FormatStage(longestPeriod.Stage)}");
        }
        var completionDays = months.ConvertAll(static month => month.FirstOrDefault(static it => it.Stage == BattleSimulator.LastStage && it.IsWon)?.Day ?? int.MaxValue).Order().ToList();
        int CountRunsWithinLimit(Func<StuckPeriod, int> days) => stuckPeriods.GroupBy(static it => it.Seed).Count(month => month.Max(days) <= MaxStuckDays);
        Console.WriteLine($"\nMedian day on which the last stage was cleared: {(completionDays[completionDays.Count / 2] is < int.MaxValue and var day ? day : "-")}"
            + $"\nRuns with at most {MaxStuckDays} days from the first try to the victory, in each stage: {CountRunsWithinLimit(static it => it.Days)} of {months.Count}"
            + $"\nRuns with at most {MaxStuckDays} days in a row without a newly cleared stage: {CountRunsWithinLimit(static it => it.DaysWithoutVictory)} of {months.Count}\n");
        Console.WriteLine("stage   first day  strength  tries   won  max. days stuck");
        foreach (var it in attempts.GroupBy(static it => it.Stage).OrderBy(static it => it.Key))
        {
            var first = it.GroupBy(static attempt => attempt.Seed).Select(static attempts => attempts.First()).ToList();
            Console.WriteLine($"{FormatStage(it.Key),-6}{first.Average(static attempt => attempt.Day),11:0.0}{first.Average(static attempt => attempt.StatsRatio),10:0.00}"
                + $"{(float)it.Count() / first.Count,7:0.0}{it.Average(static attempt => attempt.IsWon ? 1 : 0),6:0%}"
                + $"{stuckPeriods.Where(period => period.Stage == it.Key).Max(static period => period.Days),17}");
        }
    }

    /// <param name="Days">Days from the first attempt to the victory.</param>
    /// <param name="DaysWithoutVictory">Full days without a newly cleared stage.</param>
    private readonly record struct StuckPeriod(int Seed, int Stage, int Days, int DaysWithoutVictory);

    private static IEnumerable<StuckPeriod> GetStuckPeriods(IGrouping<int, StageAttempt> month)
    {
        var previousVictoryDay = 0;
        foreach (var attempts in month.GroupBy(static it => it.Stage))
        {
            var last = attempts.Last();
            yield return new(month.Key, attempts.Key, last.Day - attempts.First().Day, Math.Max(0, last.Day - previousVictoryDay - (last.IsWon ? 1 : 0)));
            previousVictoryDay = last.Day;
        }
    }

    public static string FormatStage(int stage) => stage > BattleSimulator.LastStage ? "all" : $"{(stage - BattleSimulator.FirstStage) / 10 + 1}-{(stage - BattleSimulator.FirstStage) % 10 + 1}";
}
