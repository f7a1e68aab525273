using System.Numerics;

namespace HVT;

/// <summary>
/// Saves screenshots of a battle without opening a window:
/// <code>
/// fight fight.png 60001 60004:5 at=1,1.2 foes=51101x40,51102x20 size=480 columns=4 face=left seed=3 boss=53106 hud=1
/// </code>
/// The numbers are skills of the hero (":5" sets the level), in addition to that of his weapon, unless "weapon=0". "foes"
/// are monster keys and amounts. They spawn around the hero, like the "boss", which plays its entrance with "enter=1".
/// With "walk=45", the hero walks in this direction (degrees). "at" lists the times of the screenshots in seconds. All
/// screenshots are saved in one image.
/// </summary>
internal static class FightCommand
{
    public static bool Run(string[] args)
    {
        if (args is not ["fight", var file, .. var more])
            return false;
        MissingLibrary.AskForFontconfig();
        var options = new CommandOptions(more.Where(static it => it.Contains('=')));
        using var folder = new PlayerFolder();
        Enter(options);
        var game = Game.Current;
        if (options.Text("weapon") == "0")
            game.Skill.RemoveSkill(game.Skill.AllSkills[0]);
        foreach (var skill in more.Where(static it => !it.Contains('=')))
            Learn(game, skill.Split(':'));
        var hero = game.CurPlayer;
        hero.MaxHp = hero.Hp = 1_000_000;
        Surround(game, options);
        hero.Movement.Front = options.Text("face") == "left" ? -Vector2.UnitX : Vector2.UnitX;
        hero.view!.LookAt(hero.Movement.Front);
        if (options.Has("walk"))
            hero.SetMoveDirection(Util.AngleToVector(options.Fraction("walk", 0)));
        TakePictures(game, file, options);
        return true;
    }

    private static void Enter(CommandOptions options)
    {
        HeadlessHost.Begin();
        HeadlessHost.Finish(Table.LoadAsync());
        GlobalRandom.Seed(options.Number("seed", 1));
        IngameScene.Register();
        if (options.Text("hud") == "1")
            IngameUiController.Register();
        ServerManager.Server = new MemoryServer();
        HeadlessHost.Finish(GameManager.Instance.Initialize());
        IngameManager.s_startData = new GameInitData { StageKey = options.Number("stage", StageInfo.FirstBeacon), CharacterKeys = [options.Number("hero", 30001), 30002] };
        Scenes.Load(IngameScene.Name);
        HeadlessHost.RunUntil(static () => IngameManager.Instance.Initialized, 5);
    }

    /// <param name="skill">Key and optional level.</param>
    private static void Learn(Game game, string[] skill)
    {
        var learned = game.Skill.LearnSkill(Table.Skill[int.Parse(skill[0])]);
        if (skill.Length == 1)
            return;
        learned._data.level = int.Parse(skill[1]);
        game.OnRemoveSkill(learned);
        game.CreateSkillObjects([learned]);
    }

    private static void Surround(Game game, CommandOptions options)
    {
        var (hero, far) = (game.CurPlayer.Position, options.Fraction("far", 4));
        foreach (var group in options.Text("foes", "51101x30,51102x16").Split(',', StringSplitOptions.RemoveEmptyEntries))
        {
            var parts = group.Split('x');
            game.TrySpawnMonsters(int.Parse(parts[0]), options.Number("level", 40), int.Parse(parts[1]), hero, new PositionGetter_Random(far));
        }
        var boss = options.Number("boss", 0);
        if (boss == 0)
            return;
        if (options.Text("enter") == "1")
            game.GenBoss(new BossMonsterGenData(boss, 3, EBossType.MidBoss1, isGuardian: false) { SpawnPosition = hero + new Vector2(0, 2.5f) }, showWarning: false).Forget();
        else
            game.TrySpawnMonsters(boss, 3, 1, hero, new PositionGetter_Circle(far));
    }

    private static void TakePictures(Game game, string file, CommandOptions options)
    {
        var moments = options.Fractions("at", "1");
        using var sheet = new PictureSheet(moments.Count, options.Number("columns", 4), new Vector2(options.Number("size", 720), options.Number("size", 1280)));
        var start = game.GameTime;
        foreach (var moment in moments)
        {
            HeadlessHost.RunUntil(() => game.GameTime - start >= moment, 120);
            sheet.Add(Picture.Take());
        }
        sheet.Save(file);
    }
}
