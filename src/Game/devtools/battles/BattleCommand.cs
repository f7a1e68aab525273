using System.Numerics;

namespace HVT;

/// <summary>
/// Simulates many battles of a stage without a window, and prints statistics. For a range of stages, such as 41001-41010,
/// prints one line per stage. By default, the heroes are as strong as the design expects at this stage.
/// <code>
/// battle 41001 runs=50 jobs=4 seed=1
///     player=usual            how well the AutoPlayer plays: new, usual or skilled
///     strength=0.7            factor for the heroes' damage and health; damage= and health= set absolute values
///     hero=30003 weapon=1002  key of the hero, equipment group of the weapon
///     skills=62003:5          skills that are learned at the start, with their levels
///     levels=0.9              factor for the levels of monsters
///     tables=content/tables   reads the table rows from source files, to test changes without a build
///     follow=arrow            follows the arrow on the screen instead of the path
///     each                    prints every battle
/// </code>
/// <code>
/// battle 41001 seed=7 screenshots=battle.png at=60,200,-3,-2,-1 hud=1 size=480 columns=5 language=de
/// </code>
/// Saves screenshots of one battle. "at" lists times in seconds from the start, or before the end if negative. "after"
/// lists times after the end. "hud" shows the UI.
/// </summary>
internal static class BattleCommand
{
    public static bool Run(string[] args)
    {
        if (args is not ["battle" or "battle-worker", var stages, .. var more])
            return false;
        var options = new CommandOptions(more);
        if (options.Has("screenshots") || NeedsUi(options))
            SystemLibraries.RequireFontconfig();
        if (args[0] == "battle-worker")
            RunBattles(int.Parse(stages), options);
        else
            StartWorkers(stages, more, options);
        return true;
    }

    private static bool NeedsUi(CommandOptions options) => options.Has("hud") || options.GetText("follow") == "arrow";

    private static int GetRunCount(CommandOptions options) => options.GetInt("runs", options.Has("screenshots") ? 1 : 20);

    private static void StartWorkers(string stages, string[] args, CommandOptions options)
    {
        var stageRange = stages.Split('-').Select(int.Parse).ToList();
        var (runs, first, jobs) = (GetRunCount(options), options.GetInt("seed", 1), options.GetInt("jobs", Math.Max(1, Environment.ProcessorCount / 2)));
        var commonOptions = args.Where(static it => !it.StartsWith("seed=") && !it.StartsWith("runs=") && !it.StartsWith("jobs=")).ToArray();
        var workersPerStage = stageRange.Count > 1 ? 1 : Math.Min(runs, jobs);
        var records = WorkerProcesses.Run<BattleRecord>(
            from stage in Enumerable.Range(stageRange[0], stageRange[^1] - stageRange[0] + 1)
            from worker in Enumerable.Range(0, workersPerStage)
            select (string[])["battle-worker", $"{stage}", .. commonOptions, $"seed={first + worker}", $"runs={runs - worker}", $"jobs={workersPerStage}"], jobs);
        records = [.. records.OrderBy(static it => (it.Stage, it.Seed))];
        if (stageRange.Count > 1)
            BattleSummary.PrintStageComparison(records);
        else
            BattleSummary.Print(records, runs, options.Has("each"));
    }

    private static void RunBattles(int stage, CommandOptions options)
    {
        using var folder = new TemporaryPlayerFolder();
        if (options.Has("tables"))
            Table.LoadFromJson(options.GetText("tables"));
        if (options.Has("levels"))
            ScaleMonsterLevels(stage, options.GetFloat("levels", 1));
        LocalizationManager.SetLanguage(options.GetText("language", "en"));
        BattleRun.FollowsGuideArrow = options.GetText("follow") == "arrow";
        if (NeedsUi(options))
            IngameUiController.Register();

        var style = PlayStyle.Parse(options.GetText("player", "usual"));
        var (plan, strength) = (ProgressPlan.ForStage(stage), options.GetFloat("strength", 1));
        var playerSetup = new PlayerSetup(options.GetInt("damage", (int)(plan.Damage * strength)), options.GetInt("health", (int)(plan.Health * strength)), options.GetInt("hero", 0), options.GetInt("weapon", 0));
        var first = options.GetInt("seed", 1);
        BattleRecord Play(int seed, ScreenshotSeries? screenshots = null) => BattleRun.Play(stage, seed, style, playerSetup, screenshots, options.GetText("skills"));

        if (options.Has("screenshots"))
            TakeScreenshots(options, screenshots => Play(first, screenshots));
        else
            for (var seed = first; seed < first + GetRunCount(options); seed += options.GetInt("jobs", 1))
                WorkerProcesses.SendResult(Play(seed));
    }

    /// <param name="play">Plays the battle, with the same result each time.</param>
    private static void TakeScreenshots(CommandOptions options, Func<ScreenshotSeries?, BattleRecord> play)
    {
        var (moments, after) = (options.GetFloats("at", "10"), options.GetFloats("after"));
        var end = after.Count > 0 || moments.Exists(static it => it < 0) ? play(null).Time : 0;
        moments = [.. moments.Select(it => it < 0 ? end + it : it), .. after.Select(it => end + it)];
        var width = options.GetInt("size", 720);
        using var sheet = new ScreenshotSheet(moments.Count, options.GetInt("columns", 5), new Vector2(width, width * 16 / 9));
        WorkerProcesses.SendResult(play(new ScreenshotSeries(sheet, moments)));
        sheet.Save(options.GetText("screenshots"));
    }

    private static void ScaleMonsterLevels(int stage, float factor)
    {
        if (Table.Stage.Count == 0)
            HeadlessHost.RunUntilCompleted(Table.LoadAsync());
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
