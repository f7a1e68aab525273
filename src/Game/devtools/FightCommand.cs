using System.Numerics;

namespace HVT;

/// <summary>
/// Saves screenshots of a battle in one image, without opening a window:
/// <code>
/// fight fight.png 60001 60004:5 size=480 columns=4 face=left seed=3 hud=1
///     60001 60004:5            skills that the hero learns, with an optional level
///     weapon=0                 removes the skill of the hero's weapon
///     foes=51101x40,51102x20   monsters and their number; they spawn around the hero
///     boss=53106 enter=1       a boss, which plays its entrance
///     walk=45                  the hero walks in this direction (degrees)
///     at=1,1.2                 times of the screenshots in seconds
/// </code>
/// </summary>
internal static class FightCommand
{
    public static bool Run(string[] args)
    {
        if (args is not ["fight", var file, .. var more])
            return false;
        SystemLibraries.RequireFontconfig();
        var options = new CommandOptions(more.Where(static it => it.Contains('=')));
        using var folder = new TemporaryPlayerFolder();
        StartBattle(options);
        var game = Game.Current;
        if (options.GetText("weapon") == "0")
            game.Skill.RemoveSkill(game.Skill.AllSkills[0]);
        foreach (var skill in more.Where(static it => !it.Contains('=')))
            LearnSkill(game, skill.Split(':'));
        var hero = game.CurPlayer;
        hero.MaxHp = hero.Hp = 1_000_000;
        SpawnMonsters(game, options);
        hero.Movement.Front = options.GetText("face") == "left" ? -Vector2.UnitX : Vector2.UnitX;
        hero.view!.LookAt(hero.Movement.Front);
        if (options.Has("walk"))
            hero.SetMoveDirection(Util.AngleToVector(options.GetFloat("walk", 0)));
        TakeScreenshots(game, file, options);
        return true;
    }

    private static void StartBattle(CommandOptions options)
    {
        HeadlessHost.Reset();
        HeadlessHost.RunUntilCompleted(Table.LoadAsync());
        GlobalRandom.Seed(options.GetInt("seed", 1));
        IngameScene.Register();
        if (options.GetText("hud") == "1")
            IngameUiController.Register();
        ServerManager.Server = new InMemoryServer();
        HeadlessHost.RunUntilCompleted(GameManager.Instance.Initialize());
        IngameManager.s_startData = new GameInitData { StageKey = options.GetInt("stage", StageInfo.FirstStageKey), CharacterKeys = [options.GetInt("hero", 30001), 30002] };
        Scenes.Load(IngameScene.Name);
        HeadlessHost.RunUntil(static () => IngameManager.Instance.Initialized, 5);
    }

    /// <param name="skill">Key and optional level.</param>
    private static void LearnSkill(Game game, string[] skill)
    {
        var learned = game.Skill.LearnSkill(Table.Skill[int.Parse(skill[0])]);
        if (skill.Length == 1)
            return;
        learned._data.level = int.Parse(skill[1]);
        game.OnRemoveSkill(learned);
        game.CreateSkillObjects([learned]);
    }

    private static void SpawnMonsters(Game game, CommandOptions options)
    {
        var (heroPosition, far) = (game.CurPlayer.Position, options.GetFloat("far", 4));
        foreach (var group in options.GetText("foes", "51101x30,51102x16").Split(',', StringSplitOptions.RemoveEmptyEntries))
        {
            var parts = group.Split('x');
            game.TrySpawnMonsters(int.Parse(parts[0]), options.GetInt("level", 40), int.Parse(parts[1]), heroPosition, new PositionGetter_Random(far));
        }
        var boss = options.GetInt("boss", 0);
        if (boss == 0)
            return;
        if (options.GetText("enter") == "1")
            game.GenBoss(new BossMonsterGenData(boss, 3, EBossType.MidBoss1, isGuardian: false) { SpawnPosition = heroPosition + new Vector2(0, 2.5f) }, showWarning: false).Forget();
        else
            game.TrySpawnMonsters(boss, 3, 1, heroPosition, new PositionGetter_Circle(far));
    }

    private static void TakeScreenshots(Game game, string file, CommandOptions options)
    {
        var moments = options.GetFloats("at", "1");
        using var sheet = new ScreenshotSheet(moments.Count, options.GetInt("columns", 4), new Vector2(options.GetInt("size", 720), options.GetInt("size", 1280)));
        var start = game.GameTime;
        foreach (var moment in moments)
        {
            HeadlessHost.RunUntil(() => game.GameTime - start >= moment, 120);
            sheet.Add(Screenshot.Take());
        }
        sheet.Save(file);
    }
}
