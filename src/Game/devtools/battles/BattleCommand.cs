using System.Collections.Concurrent;
using System.Diagnostics;
using System.Globalization;
using System.Numerics;

namespace HVT;

/// <summary>
/// Plays a stage many times without a window and tells how it went:
/// <code>
/// battle 41001 runs=50 player=usual jobs=4 seed=1 tables=content/tables levels=0.9 damage=116 health=1000 skills=62003:5 each=1
/// </code>
/// Players are new, usual and skilled. Without damage and health the heroes are as strong as the design plans them for
/// that beacon; "tables" takes the rows from plain files, so that a change can be tried before anything is built;
/// "skills" are learned from the start (a colon gives the level); "each" tells of every battle. One battle fills a process, so others play at its side.
/// <code>
/// battle 41001 seed=7 film=film.png at=60,200,-3,-2,-1 hud=1 size=480 columns=5 language=de
/// </code>
/// Pictures of one battle; negative moments count from its end, those of "after" show what follows it (with the screens of "hud").
/// </summary>
internal static class BattleCommand
{
    private const string Mark = "battle: ";

    public static bool Run(string[] args)
    {
        if (args is not ["battle" or "battle-worker", var stage, .. var more])
            return false;
        var options = more.Select(static it => it.Split('=', 2)).ToDictionary(static it => it[0], static it => it[^1]);
        int Number(string name, int usual) => options.TryGetValue(name, out var text) ? int.Parse(text) : usual;

        var (runs, first) = (Number("runs", options.ContainsKey("film") ? 1 : 20), Number("seed", 1));
        if (args[0] == "battle-worker")
        {
            var style = PlayStyle.Parse(options.GetValueOrDefault("player", "usual"));
            var plan = HeroStrength.At(int.Parse(stage));
            var strength = new HeroStrength(Number("damage", (int)plan.Damage), Number("health", (int)plan.Health));
            Storage.Folder = Directory.CreateTempSubdirectory("emberwatch-battle").FullName;
            IngameScene.Register();
            if (options.TryGetValue("tables", out var tables))
                Table.LoadPlain(tables);
            if (options.TryGetValue("levels", out var factor))
                ScaleLevels(int.Parse(stage), float.Parse(factor, CultureInfo.InvariantCulture));
            LocalizationManager.SetLanguage(options.GetValueOrDefault("language", "en"));
            if (options.ContainsKey("hud"))
                IngameUiController.Register();
            if (options.TryGetValue("film", out var file))
            {
                var moments = options.GetValueOrDefault("at", "10").Split(',').Select(static it => float.Parse(it, CultureInfo.InvariantCulture)).ToList();
                var after = options.GetValueOrDefault("after", "").Split(',', StringSplitOptions.RemoveEmptyEntries).Select(static it => float.Parse(it, CultureInfo.InvariantCulture)).ToList();
                var end = after.Count > 0 || moments.Exists(static it => it < 0) ? BattleRun.Play(int.Parse(stage), first, style, strength).Time : 0;
                moments = [.. moments.Select(it => it < 0 ? end + it : it), .. after.Select(it => end + it)];
                using var sheet = new PictureSheet(moments.Count, Number("columns", 5), new Vector2(Number("size", 720), Number("size", 720) * 16 / 9));
                Console.WriteLine(Mark + BattleRun.Play(int.Parse(stage), first, style, strength, new Film(sheet, moments)).Write());
                sheet.Save(file);
                return true;
            }
            for (var seed = first; seed < first + runs; seed += Number("jobs", 1))
                Console.WriteLine(Mark + BattleRun.Play(int.Parse(stage), seed, style, strength, skills: options.GetValueOrDefault("skills", "")).Write());
            Directory.Delete(Storage.Folder, recursive: true);
            return true;
        }

        var jobs = Math.Min(runs, Number("jobs", Math.Max(1, Environment.ProcessorCount / 2)));
        var records = new ConcurrentBag<BattleRecord>();
        Parallel.For(0, jobs, new ParallelOptions { MaxDegreeOfParallelism = jobs }, job =>
        {
            var start = new ProcessStartInfo(Environment.ProcessPath!) { RedirectStandardOutput = true };
            if (Path.GetFileNameWithoutExtension(Environment.ProcessPath) == "dotnet")
                start.ArgumentList.Add(Environment.GetCommandLineArgs()[0]);
            foreach (var argument in (string[])["battle-worker", stage, .. more.Where(static it => !it.StartsWith("seed=") && !it.StartsWith("runs=") && !it.StartsWith("jobs=")),
                $"seed={first + job}", $"runs={runs - job}", $"jobs={jobs}"])
                start.ArgumentList.Add(argument);
            using var worker = Process.Start(start)!;
            while (worker.StandardOutput.ReadLine() is { } line)
                if (line.StartsWith(Mark, StringComparison.Ordinal))
                    records.Add(BattleRecord.Read(line[Mark.Length..]));
            worker.WaitForExit();
        });
        BattleSummary.Print([.. records.OrderBy(static it => it.Seed)], runs, options.ContainsKey("each"));
        return true;
    }

    private static void ScaleLevels(int stage, float factor)
    {
        if (Table.Stage.Count == 0)
            HeadlessHost.Finish(Table.LoadAsync());
        foreach (var wave in Table.Sequence[Table.Stage[stage].sequence].Select(static row => Table.Wave[row.wave_key]).Distinct())
            Scale(ref wave.monster_level);
        var row = Table.Stage[stage];
        Scale(ref row.guard_mid_level1);
        Scale(ref row.boss_mid_level1);
        Scale(ref row.guard_mid_level2);
        Scale(ref row.boss_mid_level2);
        Scale(ref row.guard_final_level);
        Scale(ref row.boss_final_level);

        void Scale(ref int level) => level = level > 0 ? Math.Max(1, (int)MathF.Round(level * factor)) : level;
    }
}
