namespace HVT;

/// <summary>Prints the statistics of many battles.</summary>
internal static class BattleSummary
{
    public static void Print(List<BattleRecord> runs, int requestedCount, bool printEach)
    {
        if (runs.Count < requestedCount)
            Console.WriteLine($"{requestedCount - runs.Count} battles crashed");
        if (runs.Count == 0)
            return;
        if (printEach)
            runs.ForEach(PrintBattle);
        PrintAverages(runs);
        PrintLevelUpIntervals(runs);
        PrintSnapshots(runs);
        PrintBossFights(runs);
        PrintSkills(runs);
        PrintTotalsByName("damage taken from", runs.SelectMany(static it => it.DamageTaken));
        PrintTotalsByName("hits of at least 20% of max. health, per battle", runs.SelectMany(static it => it.HeavyHitCounts).Select(static it => KeyValuePair.Create(it.Key, (double)it.Value)), runs.Count);
        PrintTotalsByName("killed by, in lost battles", runs.Where(static it => !it.Win).Select(static it => KeyValuePair.Create(it.LastAttacker, 1.0)));
        foreach (var error in runs.SelectMany(static it => it.Errors).GroupBy(static it => it.Split('\n')[0]).Take(10))
            Console.WriteLine($"\n{error.Count()} times: {error.First()}");
    }

    private static void PrintBattle(BattleRecord run)
    {
        var end = run.Win ? "won" : run.IsTimedOut ? "timed out" : $"lost to {run.LastAttacker}";
        var bossFights = run.BossFights.Select(static it => $"{it.Name} {FormatTime(it.StartTime)}" + (it.KillTime > 0 ? $" +{it.KillTime - it.StartTime:0}" : ""));
        Console.WriteLine($"  seed {run.Seed}: {end} at {FormatTime(run.Time)}, level {run.Level}, {run.KillCount} kills, {string.Join(", ", bossFights)}");
    }

    private static void PrintAverages(List<BattleRecord> runs)
    {
        var won = runs.FindAll(static it => it.Win);
        var timedOutCount = runs.Count(static it => it.IsTimedOut);
        Console.WriteLine($"won {won.Count} of {runs.Count} ({(float)won.Count / runs.Count:0%})" + (timedOutCount > 0 ? $", {timedOutCount} timed out" : ""));

        var (title, selectedRuns) = won.Count > 0 ? ("average win", won) : ("average battle", runs);
        var (time, level, kills) = (selectedRuns.Average(static it => it.Time), selectedRuns.Average(static it => it.Level), selectedRuns.Average(static it => it.KillCount));
        var (peak, gold, researchPoints) = (selectedRuns.Average(static it => it.MaxMonsterCount), selectedRuns.Average(static it => it.Gold), selectedRuns.Average(static it => it.ResearchPoints));
        Console.WriteLine($"{title}: {FormatTime(time)}, level {level:0.0}, {kills:0} kills, {peak:0} monsters at peak, {gold:0} gold" + (researchPoints > 0 ? $", {researchPoints:0} Insight" : ""));
    }

    private static void PrintLevelUpIntervals(List<BattleRecord> runs)
    {
        var (firstLevelUp, levelUpInterval, lull) = (runs.Average(static it => it.FirstLevelUpTime), runs.Average(static it => it.LongestLevelUpInterval), runs.Average(static it => it.LongestLull));
        var worst = runs.MaxBy(static it => it.LongestLull)!;
        Console.WriteLine($"first level-up after {firstLevelUp:0.0} s; longest time between level-ups {levelUpInterval:0} s; longest time without a kill {lull:0} s, maximum {worst.LongestLull:0} s at {FormatTime(worst.LullStartTime)}");
    }

    private static void PrintSnapshots(List<BattleRecord> runs)
    {
        Console.WriteLine("\n  time  running battles  level  monsters  kills  health");
        for (var i = 1; i < runs.Max(static it => it.Snapshots.Count); i++)
        {
            if (i > 6 && i % 3 != 0)
                continue;
            var snapshots = runs.Where(it => it.Snapshots.Count > i).Select(it => it.Snapshots[i]).ToList();
            var (level, alive) = (snapshots.Average(static it => it.Level), snapshots.Average(static it => it.MonsterCount));
            var (kills, health) = (snapshots.Average(static it => it.KillCount), snapshots.Average(static it => it.Health));
            Console.WriteLine($"{FormatTime(i * BattleRecord.SnapshotInterval),6}{snapshots.Count,17}{level,7:0.0}{alive,10:0}{kills,7:0}{health,8:0%}");
        }
    }

    private static void PrintBossFights(List<BattleRecord> runs)
    {
        Console.WriteLine("\n  boss                start  fights  killed after  damage taken  lost");
        var lostTo = runs.Where(static it => !it.Win && it.BossFights is [.., { KillTime: 0 }]).Select(static it => it.BossFights[^1].Name).ToList();
        foreach (var fights in runs.SelectMany(static it => it.BossFights).GroupBy(static it => it.Name))
        {
            var (startTime, damageTaken) = (fights.Average(static it => it.StartTime), fights.Average(static it => it.DamageTaken));
            var killDuration = fights.Where(static it => it.KillTime > 0).Select(static it => it.KillTime - it.StartTime).DefaultIfEmpty().Average();
            Console.WriteLine($"  {fights.Key,-18}{FormatTime(startTime),7}{fights.Count(),8}{killDuration,12:0} s{damageTaken,14:0%}{lostTo.Count(it => it == fights.Key),6}");
        }
    }

    private static void PrintSkills(List<BattleRecord> runs)
    {
        Console.WriteLine("\n  attack skill        battles   won  damage share");
        foreach (var name in runs.SelectMany(static it => it.DamageDealt.Keys).CountBy(static it => it).OrderByDescending(static it => it.Value).Select(static it => it.Key))
        {
            var selectedRuns = runs.FindAll(it => it.DamageDealt.ContainsKey(name));
            var (won, share) = (selectedRuns.Average(static it => it.Win ? 1 : 0), selectedRuns.Average(it => it.DamageDealt[name] / it.DamageDealt.Values.Sum()));
            Console.WriteLine($"  {name,-18}{selectedRuns.Count,9}{won,6:0%}{share,14:0%}");
        }
    }

    /// <summary>Prints one line per stage.</summary>
    public static void PrintStageComparison(List<BattleRecord> runs)
    {
        Console.WriteLine("stage   won  duration  level  first level-up  max. monsters  final boss killed after  damage taken  killed by");
        foreach (var stage in runs.GroupBy(static it => it.Stage))
        {
            var last = stage.SelectMany(static it => it.BossFights).Where(static it => it.Name == nameof(EBossType.FinalBoss)).DefaultIfEmpty(new()).ToList();
            Console.WriteLine($"{stage.Key}{stage.Average(static it => it.Win ? 1 : 0),6:0%}{FormatTime(stage.Average(static it => it.Time)),10}"
                + $"{stage.Average(static it => it.Level),7:0.0}{stage.Average(static it => it.FirstLevelUpTime),14:0} s"
                + $"{stage.Average(static it => it.MaxMonsterCount),15:0}{last.Average(static it => Math.Max(0, it.KillTime - it.StartTime)),23:0} s{last.Average(static it => it.DamageTaken),14:0%}  "
                + string.Join(", ", stage.Where(static it => !it.Win).CountBy(static it => it.LastAttacker).OrderByDescending(static it => it.Value).Select(static it => $"{it.Key} {it.Value}")));
        }
    }

    private static string FormatTime(float seconds) => $"{(int)seconds / 60}:{(int)seconds % 60:00}";

    /// <param name="divisor">Divides the sums by this number. 0 prints percentages instead.</param>
    private static void PrintTotalsByName(string title, IEnumerable<KeyValuePair<string, double>> parts, int divisor = 0)
    {
        var sums = parts.GroupBy(static it => it.Key).Select(static it => (it.Key, Sum: it.Sum(static part => part.Value))).OrderByDescending(static it => it.Sum).ToList();
        var total = sums.Sum(static it => it.Sum);
        if (total > 0)
            Console.WriteLine($"\n{title}: {string.Join(", ", sums.Take(12).Select(it => divisor > 0 ? $"{it.Key} {it.Sum / divisor:0.0}" : $"{it.Key} {it.Sum / total:0%}"))}");
    }
}
