using System.Globalization;
using System.Numerics;
using Emberwatch.Engine;

namespace HVT;

/// <summary>
/// Pictures of a fight without a window:
/// <code>
/// fight fight.png 60001 60004:5 at=1,1.2 foes=51101x40,51102x20 size=480 columns=4 face=left seed=3 boss=53106 hud=1
/// </code>
/// The hero stands still, or walks with "walk=45" (degrees), and has these skills (a colon gives the level), the weapon's
/// own unless "weapon=0". The foes come from around him; with "enter=1" the boss makes its entrance. Every moment, in
/// seconds, gives a picture of what is so near to him, all on one sheet.
/// </summary>
internal static class FightCommand
{
    public static bool Run(string[] args)
    {
        if (args is not ["fight", var file, .. var more])
            return false;
        var options = more.Where(static it => it.Contains('=')).Select(static it => it.Split('=')).ToDictionary(static it => it[0], static it => it[1]);
        string Option(string name, string usual) => options.GetValueOrDefault(name, usual);

        HeadlessHost.Begin();
        Storage.Folder = Directory.CreateTempSubdirectory("emberwatch-fight").FullName;
        HeadlessHost.Finish(Table.LoadAsync());
        GlobalRandom.Seed(int.Parse(Option("seed", "1")));
        IngameScene.Register();
        if (Option("hud", "0") == "1")
            IngameUiController.Register();
        ServerManager.Server = new MemoryServer();
        HeadlessHost.Finish(GameManager.Instance.Initialize());
        IngameManager.s_startData = new GameInitData { StageKey = int.Parse(Option("stage", "41001")), CharacterKeys = [int.Parse(Option("hero", "30001")), 30002] };
        Scenes.Load(IngameScene.Name);
        HeadlessHost.RunUntil(static () => IngameManager.Instance.Initialized, 5);

        var game = Game.Current;
        var hero = game.CurPlayer;
        if (Option("weapon", "1") == "0")
            game.Skill.RemoveSkill(game.Skill.AllSkills[0]);
        foreach (var skill in more.Where(static it => !it.Contains('=')))
        {
            var parts = skill.Split(':');
            var learned = game.Skill.LearnSkill(Table.Skill[int.Parse(parts[0])]);
            if (parts.Length == 1)
                continue;
            learned._data.level = int.Parse(parts[1]);
            game.OnRemoveSkill(learned);
            game.CreateSkillObjects([learned]);
        }
        hero.MaxHp = hero.Hp = 1_000_000;
        foreach (var group in Option("foes", "51101x30,51102x16").Split(',', StringSplitOptions.RemoveEmptyEntries))
        {
            var parts = group.Split('x');
            game.TrySpawnMonsters(int.Parse(parts[0]), int.Parse(Option("level", "40")), int.Parse(parts[1]), hero.Position, new PositionGetter_Random(float.Parse(Option("far", "4"), CultureInfo.InvariantCulture)));
        }
        if (options.TryGetValue("boss", out var key) && Option("enter", "0") == "1")
            game.GenBoss(new BossMonsterGenData(int.Parse(key), 3, EBossType.MidBoss1, isGuardian: false) { SpawnPosition = hero.Position + new Vector2(0, 2.5f) }, showWarning: false).Forget();
        else if (key is not null)
            game.TrySpawnMonsters(int.Parse(key), 3, 1, hero.Position, new PositionGetter_Circle(float.Parse(Option("far", "4"), CultureInfo.InvariantCulture)));
        hero.Movement.Front = Option("face", "right") == "left" ? -Vector2.UnitX : Vector2.UnitX;
        hero.view!.LookAt(hero.Movement.Front);
        if (options.TryGetValue("walk", out var way))
            hero.SetMoveDirection(Util.AngleToVector(float.Parse(way, CultureInfo.InvariantCulture)));

        var moments = Option("at", "1").Split(',').Select(static it => float.Parse(it, CultureInfo.InvariantCulture)).ToList();
        using var sheet = new PictureSheet(moments.Count, int.Parse(Option("columns", "4")), new Vector2(int.Parse(Option("size", "720")), int.Parse(Option("size", "1280"))));
        var start = game.GameTime;
        foreach (var moment in moments)
        {
            HeadlessHost.RunUntil(() => game.GameTime - start >= moment, 120);
            sheet.Add(Picture.Take());
        }
        sheet.Save(file);
        return true;
    }
}
