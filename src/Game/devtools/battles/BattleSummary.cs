namespace HVT;

/// <summary>Prints the statistics of many battles.</summary>
internal static class BattleSummary
{
    public static void Print(List<BattleRecord> runs, int asked, bool each)
    {
        if (runs.Count < asked)
            Console.WriteLine($"{asked - runs.Count} battles broke off without a word");
        if (runs.Count == 0)
            return;
        if (each)
            runs.ForEach(PrintOne);
        PrintMeans(runs);
        PrintWaits(runs);
        PrintMoments(runs);
        PrintMeetings(runs);
        PrintSkills(runs);
        Shares("hurt by", runs.SelectMany(static it => it.Taken));
        Shares("blows of a fifth of all health, a battle", runs.SelectMany(static it => it.HeavyBlows).Select(static it => KeyValuePair.Create(it.Key, (double)it.Value)), runs.Count);
        Shares("last blow in lost battles", runs.Where(static it => !it.Win).Select(static it => KeyValuePair.Create(it.LastBlow, 1.0)));
        foreach (var error in runs.SelectMany(static it => it.Errors).GroupBy(static it => it.Split('\n')[0]).Take(10))
            Console.WriteLine($"\n{error.Count()} times: {error.First()}");
    }

    private static void PrintOne(BattleRecord run)
    {
        var end = run.Win ? "won" : run.Endless ? "given up" : $"lost to {run.LastBlow}";
        var meetings = run.Meetings.Select(static it => $"{it.Name} {Clock(it.Met)}" + (it.Fell > 0 ? $" +{it.Fell - it.Met:0}" : ""));
        Console.WriteLine($"  seed {run.Seed}: {end} at {Clock(run.Time)}, level {run.Level}, {run.Kills} kills, {string.Join(", ", meetings)}");
    }

    private static void PrintMeans(List<BattleRecord> runs)
    {
        var won = runs.FindAll(static it => it.Win);
        var givenUp = runs.Count(static it => it.Endless);
        Console.WriteLine($"won {won.Count} of {runs.Count} ({(float)won.Count / runs.Count:0%})" + (givenUp > 0 ? $", given up {givenUp}" : ""));

        var (title, those) = won.Count > 0 ? ("a win", won) : ("a battle", runs);
        var (time, level, kills) = (those.Average(static it => it.Time), those.Average(static it => it.Level), those.Average(static it => it.Kills));
        var (peak, gold, insight) = (those.Average(static it => it.Peak), those.Average(static it => it.Gold), those.Average(static it => it.Insight));
        Console.WriteLine($"{title}: {Clock(time)}, level {level:0.0}, {kills:0} kills, {peak:0} alive at peak, {gold:0} gold" + (insight > 0 ? $", {insight:0} Insight" : ""));
    }

    private static void PrintWaits(List<BattleRecord> runs)
    {
        var (card, wait, dull) = (runs.Average(static it => it.FirstCard), runs.Average(static it => it.LongestWait), runs.Average(static it => it.Dull));
        var worst = runs.MaxBy(static it => it.Dull)!;
        Console.WriteLine($"first card after {card:0.0} s; longest wait for one {wait:0} s; longest time without a kill {dull:0} s, worst {worst.Dull:0} s at {Clock(worst.DullFrom)}");
    }

    private static void PrintMoments(List<BattleRecord> runs)
    {
        Console.WriteLine("\n  time  still playing  level  alive  kills  health");
        for (var i = 1; i < runs.Max(static it => it.Moments.Count); i++)
        {
            if (i > 6 && i % 3 != 0)
                continue;
            var there = runs.Where(it => it.Moments.Count > i).Select(it => it.Moments[i]).ToList();
            var (level, alive) = (there.Average(static it => it.Level), there.Average(static it => it.Alive));
            var (kills, health) = (there.Average(static it => it.Kills), there.Average(static it => it.Health));
            Console.WriteLine($"{Clock(i * BattleRecord.Every),6}{there.Count,15}{level,7:0.0}{alive,7:0}{kills,7:0}{health,8:0%}");
        }
    }

    private static void PrintMeetings(List<BattleRecord> runs)
    {
        Console.WriteLine("\n  who                   met    by  fell after  took  lost there");
        var lostTo = runs.Where(static it => !it.Win && it.Meetings is [.., { Fell: 0 }]).Select(static it => it.Meetings[^1].Name).ToList();
        foreach (var meetings in runs.SelectMany(static it => it.Meetings).GroupBy(static it => it.Name))
        {
            var (met, took) = (meetings.Average(static it => it.Met), meetings.Average(static it => it.Took));
            var fellAfter = meetings.Where(static it => it.Fell > 0).Select(static it => it.Fell - it.Met).DefaultIfEmpty().Average();
            Console.WriteLine($"  {meetings.Key,-18}{Clock(met),7}{meetings.Count(),6}{fellAfter,8:0} s{took,8:0%}{lostTo.Count(it => it == meetings.Key),10}");
        }
    }

    private static void PrintSkills(List<BattleRecord> runs)
    {
        Console.WriteLine("\n  attack skill       at the end of   won  damage of those who had it");
        foreach (var name in runs.SelectMany(static it => it.Dealt.Keys).CountBy(static it => it).OrderByDescending(static it => it.Value).Select(static it => it.Key))
        {
            var those = runs.FindAll(it => it.Dealt.ContainsKey(name));
            var (won, share) = (those.Average(static it => it.Win ? 1 : 0), those.Average(it => it.Dealt[name] / it.Dealt.Values.Sum()));
            Console.WriteLine($"  {name,-18}{those.Count,14}{won,6:0%}{share,8:0%}");
        }
    }

    /// <summary>Prints one line per stage.</summary>
    public static void Compare(List<BattleRecord> runs)
    {
        Console.WriteLine("stage    won  a battle  level  first card  peak  final boss falls after  and took  last blows");
        foreach (var stage in runs.GroupBy(static it => it.Stage))
        {
            var last = stage.SelectMany(static it => it.Meetings).Where(static it => it.Name == nameof(EBossType.FinalBoss)).DefaultIfEmpty(new()).ToList();
            Console.WriteLine($"{stage.Key}{stage.Average(static it => it.Win ? 1 : 0),6:0%}{Clock(stage.Average(static it => it.Time)),10}"
                + $"{stage.Average(static it => it.Level),7:0.0}{stage.Average(static it => it.FirstCard),10:0} s"
                + $"{stage.Average(static it => it.Peak),6:0}{last.Average(static it => Math.Max(0, it.Fell - it.Met)),22:0} s{last.Average(static it => it.Took),10:0%}  "
                + string.Join(", ", stage.Where(static it => !it.Win).CountBy(static it => it.LastBlow).OrderByDescending(static it => it.Value).Select(static it => $"{it.Key} {it.Value}")));
        }
    }

    private static string Clock(float seconds) => $"{(int)seconds / 60}:{(int)seconds % 60:00}";

    /// <param name="per">Divides the sums by this number. 0 prints percentages instead.</param>
    private static void Shares(string title, IEnumerable<KeyValuePair<string, double>> parts, int per = 0)
    {
        var sums = parts.GroupBy(static it => it.Key).Select(static it => (it.Key, Sum: it.Sum(static part => part.Value))).OrderByDescending(static it => it.Sum).ToList();
        var all = sums.Sum(static it => it.Sum);
        if (all > 0)
            Console.WriteLine($"\n{title}: {string.Join(", ", sums.Take(12).Select(it => per > 0 ? $"{it.Key} {it.Sum / per:0.0}" : $"{it.Key} {it.Sum / all:0%}"))}");
    }
}
