namespace HVT;

/// <summary>Many battles in one page of text.</summary>
internal static class BattleSummary
{
    public static void Print(List<BattleRecord> runs, int asked, bool each)
    {
        if (runs.Count < asked)
            Console.WriteLine($"{asked - runs.Count} battles broke off without a word");
        if (runs.Count == 0)
            return;
        if (each)
            foreach (var run in runs)
                Console.WriteLine($"  seed {run.Seed}: {(run.Win ? "won" : run.Endless ? "given up" : $"lost to {run.LastBlow}")}"
                    + $" at {Clock(run.Time)}, level {run.Level}, {run.Kills} kills"
                    + $", {string.Join(", ", run.Meetings.Select(it => $"{it.Name} {Clock(it.Met)}{(it.Fell > 0 ? $" +{it.Fell - it.Met:0}" : "")}"))}");

        var won = runs.FindAll(static it => it.Win);
        var ended = won.Count > 0 ? won : runs;
        Console.WriteLine($"won {won.Count} of {runs.Count} ({(float)won.Count / runs.Count:0%}){(runs.Exists(static it => it.Endless) ? $", given up {runs.Count(static it => it.Endless)}" : "")}");
        Console.WriteLine($"{(won.Count > 0 ? "a win" : "a battle")}: {Clock(ended.Average(static it => it.Time))}"
            + $", level {ended.Average(static it => it.Level):0.0}"
            + $", {ended.Average(static it => it.Kills):0} kills, {ended.Average(static it => it.Peak):0} alive at peak"
            + $", {ended.Average(static it => it.Gold):0} gold{(ended.Exists(static it => it.Insight > 0) ? $", {ended.Average(static it => it.Insight):0} Insight" : "")}");
        Console.WriteLine($"first card after {runs.Average(static it => it.FirstCard):0.0} s"
            + $"; longest wait for one {runs.Average(static it => it.LongestWait):0} s"
            + $"; longest time without a kill {runs.Average(static it => it.Dull):0} s"
            + $", worst {runs.MaxBy(static it => it.Dull)!.Dull:0} s at {Clock(runs.MaxBy(static it => it.Dull)!.DullFrom)}");

        Console.WriteLine("\n  time  still playing  level  alive  kills  health");
        for (var i = 1; i < runs.Max(static it => it.Moments.Count); i++)
        {
            var there = runs.Where(it => it.Moments.Count > i).Select(it => it.Moments[i]).ToList();
            if (i <= 6 || i % 3 == 0)
                Console.WriteLine($"{Clock(i * BattleRecord.Every),6}{there.Count,15}"
                    + $"{there.Average(static it => it.Level),7:0.0}{there.Average(static it => it.Alive),7:0}"
                    + $"{there.Average(static it => it.Kills),7:0}{there.Average(static it => it.Health),8:0%}");
        }

        Console.WriteLine("\n  who                   met    by  fell after  took  lost there");
        foreach (var meeting in runs.SelectMany(static run => run.Meetings.Select(it => (run, it))).GroupBy(static it => it.it.Name))
        {
            var fell = meeting.Where(static it => it.it.Fell > 0).Select(static it => it.it.Fell - it.it.Met).DefaultIfEmpty().ToList();
            var lost = meeting.Count(static it => !it.run.Win && it.run.Meetings[^1] == it.it && it.it.Fell == 0);
            Console.WriteLine($"  {meeting.Key,-18}{Clock(meeting.Average(static it => it.it.Met)),7}{meeting.Count(),6}"
                + $"{fell.Average(),8:0} s{meeting.Average(static it => it.it.Took),8:0%}{lost,10}");
        }

        Console.WriteLine("\n  attack skill       at the end of   won  damage of those who had it");
        foreach (var skill in runs.SelectMany(static run => run.Dealt.Select(it => (run, it.Key, Share: it.Value / run.Dealt.Values.Sum())))
            .GroupBy(static it => it.Key).OrderByDescending(static it => it.Count()))
            Console.WriteLine($"  {skill.Key,-18}{skill.Count(),14}{skill.Average(static it => it.run.Win ? 1 : 0),6:0%}{skill.Average(static it => it.Share),8:0%}");

        Shares("hurt by", runs.SelectMany(static it => it.Taken));
        Shares("blows of a fifth of all health, a battle", runs.SelectMany(static it => it.HeavyBlows.ToDictionary(static blow => blow.Key, static blow => (double)blow.Value)), runs.Count);
        Shares("last blow in lost battles", runs.Where(static it => !it.Win).Select(static it => KeyValuePair.Create(it.LastBlow, 1.0)));
        foreach (var error in runs.SelectMany(static it => it.Errors).GroupBy(static it => it.Split('\n')[0]).Take(10))
            Console.WriteLine($"\n{error.Count()} times: {error.First()}");
    }

    /// <summary>A line for each stage.</summary>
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

    /// <param name="per">0: as shares of the whole.</param>
    private static void Shares(string title, IEnumerable<KeyValuePair<string, double>> parts, int per = 0)
    {
        var sums = parts.GroupBy(static it => it.Key).Select(static it => (it.Key, Sum: it.Sum(static part => part.Value))).OrderByDescending(static it => it.Sum).ToList();
        var all = sums.Sum(static it => it.Sum);
        if (all > 0)
            Console.WriteLine($"\n{title}: {string.Join(", ", sums.Take(12).Select(it => per > 0 ? $"{it.Key} {it.Sum / per:0.0}" : $"{it.Key} {it.Sum / all:0%}"))}");
    }
}
