namespace HVT;

/// <summary>Throw-away: plays a beacon for real with the player's own heroes.</summary>
internal static class LiveBattle
{
    public static int Day;
    public static float Practice;
    private static int s_seed = 1;
    public static int SeedBase;
    private static bool s_ready;

    public static bool Play(int key, HeroStrength now, string kind = "beacon")
    {
        if (!s_ready)
        {
            IngameScene.Register();
            Scenes.Register("Rest", static () => { });
            s_ready = true;
        }
        var seed = SeedBase * 10000 + s_seed++;
        IngamePlayer.DbContext = null;
        Game.StageEndData = null;
        IngameManager.s_startData = new GameInitData { StageKey = key, CharacterKeys = Player.Character.Party, BossSeasonId = Player.Challenge_BossRaid.SeasonOrNull(null)?.season_id };
        Scenes.Load(IngameScene.Name);
        if (!HeadlessHost.RunUntil(static () => IngameManager.Instance.Initialized, 5))
            throw new InvalidOperationException("not started");
        var game = Game.Current;
        game.EnableReviveSystem = false;
        var style = Practice >= 1 ? PlayStyle.Usual : Practice > 0 ? new PlayStyle("second", 0.33f, 17, 1, 0.4f) : PlayStyle.New;
        _ = new AutoPlayer(game, style, seed);
        var last = "";
        void Note(AttackResultData blow) => last = (blow.attacker as MonsterController)?.Info.Localized_Name ?? "the Gloom";
        Game.HeroStruck += Note;
        var ended = HeadlessHost.RunUntil(() => game.IsGameEnd, 900);
        Game.HeroStruck -= Note;
        var win = ended && !game.CurPlayer.IsDead;
        var (time, level, kills) = (game.GameTime, game.Level.Level, game.Stage.KillCount);
        if (!ended)
            game.EndGame(false, true);
        if (!HeadlessHost.RunUntil(static () => IngamePlayer.DbContext is null, 30))
            throw new InvalidOperationException("not paid");
        Scenes.Load("Rest");
        Time.Scale = 1;
        CTS.RefreshSceneCts();
        HeadlessHost.Frames(5);
        var weapon = Player.Equipment.EquippedItems.Find(static it => it.EquipType == EEquipType.weapon);
        Console.WriteLine($"live {Day} {kind} {key} {(win ? "won" : ended ? "lost" : "endless")} {time:0} level {level} kills {kills} damage {now.Damage:0} health {now.Health:0} weapon {weapon?.Key} by {last}");
        return win;
    }
}
