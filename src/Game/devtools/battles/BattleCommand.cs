using System.Collections.Concurrent;
using System.Diagnostics;
using System.Numerics;

namespace HVT;

/// <summary>
/// Plays a stage many times without a window and tells how it went:
/// <code>
/// battle 41001 runs=50 player=usual jobs=4 seed=1 tables=content/tables levels=0.9 damage=116 health=1000 skills=62003:5 each=1
/// </code>
/// Players are new, usual and skilled. Without damage and health the heroes are as strong as the design plans them for
/// that beacon, cave or night; "tables" takes the rows from plain files, so that a change can be tried before anything is built;
/// "skills" are learned from the start (a colon gives the level); "each" tells of every battle; "way=skull" walks as the game shows the way, and not
/// as who knows the map. One battle fills a process, so others play at its side.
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
        var options = new CommandOptions(more);
        if (args[0] == "battle-worker")
            Work(int.Parse(stage), options);
        else
            ShareOut(stage, more, options);
        return true;
    }

    private static int Runs(CommandOptions options) => options.Number("runs", options.Has("film") ? 1 : 20);

    /// <summary>Has other processes play, and sums up what they tell.</summary>
    private static void ShareOut(string stage, string[] words, CommandOptions options)
    {
        var (runs, first) = (Runs(options), options.Number("seed", 1));
        var jobs = Math.Min(runs, options.Number("jobs", Math.Max(1, Environment.ProcessorCount / 2)));
        var records = new ConcurrentBag<BattleRecord>();
        Parallel.For(0, jobs, new ParallelOptions { MaxDegreeOfParallelism = jobs }, job =>
        {
            var start = new ProcessStartInfo(Environment.ProcessPath!) { RedirectStandardOutput = true };
            if (Path.GetFileNameWithoutExtension(Environment.ProcessPath) == "dotnet")
                start.ArgumentList.Add(Environment.GetCommandLineArgs()[0]);
            foreach (var argument in (string[])["battle-worker", stage, .. words.Where(static it => !it.StartsWith("seed=") && !it.StartsWith("runs=") && !it.StartsWith("jobs=")),
                $"seed={first + job}", $"runs={runs - job}", $"jobs={jobs}"])
                start.ArgumentList.Add(argument);
            using var worker = Process.Start(start)!;
            while (worker.StandardOutput.ReadLine() is { } line)
                if (line.StartsWith(Mark, StringComparison.Ordinal))
                    records.Add(BattleRecord.Read(line[Mark.Length..]));
            worker.WaitForExit();
        });
        BattleSummary.Print([.. records.OrderBy(static it => it.Seed)], runs, options.Has("each"));
    }

    private static void Work(int stage, CommandOptions options)
    {
        using var folder = new PlayerFolder();
        IngameScene.Register();
        if (options.Has("tables"))
            Table.LoadPlain(options.Text("tables"));
        if (options.Has("levels"))
            ScaleLevels(stage, options.Fraction("levels", 1));
        LocalizationManager.SetLanguage(options.Text("language", "en"));
        BattleRun.FollowsSkull = options.Text("way") == "skull";
        if (options.Has("hud") || BattleRun.FollowsSkull)
            IngameUiController.Register();

        BattleRun.Hero = options.Number("hero", 30001);
        BattleRun.HeroLevel = options.Number("herolevel", 1);
        BattleRun.HeroRank = options.Number("herorank", 1);
        BattleRun.Weapon = options.Number("weapon", 0);
        var style = PlayStyle.Parse(options.Text("player", "usual"));
        var plan = HeroStrength.At(stage);
        var strength = new HeroStrength(options.Number("damage", (int)plan.Damage), options.Number("health", (int)plan.Health));
        var first = options.Number("seed", 1);
        BattleRecord Play(int seed, Film? film = null) => BattleRun.Play(stage, seed, style, strength, film, options.Text("skills"));

        if (options.Has("film"))
            TakePictures(options, film => Play(first, film));
        else
            for (var seed = first; seed < first + Runs(options); seed += options.Number("jobs", 1))
                Console.WriteLine(Mark + Play(seed).Write());
    }

    /// <param name="play">The same battle each time.</param>
    private static void TakePictures(CommandOptions options, Func<Film?, BattleRecord> play)
    {
        var (moments, after) = (options.Fractions("at", "10"), options.Fractions("after"));
        var end = after.Count > 0 || moments.Exists(static it => it < 0) ? play(null).Time : 0;
        moments = [.. moments.Select(it => it < 0 ? end + it : it), .. after.Select(it => end + it)];
        var width = options.Number("size", 720);
        using var sheet = new PictureSheet(moments.Count, options.Number("columns", 5), new Vector2(width, width * 16 / 9));
        Console.WriteLine(Mark + play(new Film(sheet, moments)).Write());
        sheet.Save(options.Text("film"));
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
