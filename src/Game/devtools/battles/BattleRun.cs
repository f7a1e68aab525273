namespace HVT;

/// <summary>Plays a battle and records its statistics.</summary>
internal sealed class BattleRun
{
    private const float GiveUp = 900; // seconds
    private const string Rest = "Rest"; // name of an empty scene

    private readonly BattleRecord _record = new();
    private readonly Game _game;
    private BossMonsterGenData? _met;
    private float _lastEvent, _lastCard;
    private int _kills;
    private int _level = 1;

    private BattleRun(Game game) => _game = game;

    public static bool FollowsSkull { get; set; }

    /// <summary>Plays a stage with a new player. The game's assets and tables must be loaded.</summary>
    public static BattleRecord Play(int stage, int seed, PlayStyle style, Wardrobe wardrobe, Film? film = null, string skills = "")
    {
        HeadlessHost.Begin();
        GameManager.DestroyInstance();
        ServerManager.Server = new MemoryServer();
        HeadlessHost.Finish(GameManager.Instance.Initialize());
        // Reset the engine, because the start takes a varying number of frames: equal seeds must give equal battles.
        HeadlessHost.Begin();
        GlobalRandom.Seed(seed);
        wardrobe.Dress(seed);
        var run = Begin(stage, seed, style);
        wardrobe.Strengthen(run._game);
        foreach (var skill in skills.Split(',', StringSplitOptions.RemoveEmptyEntries))
            QaFunction_Ingame.LearnSkill(int.Parse(skill.Split(':')[0]), skill.Contains(':') ? int.Parse(skill[(skill.IndexOf(':') + 1)..]) : 1);
        return run.ToTheEnd(seed, film);
    }

    /// <summary>Plays a stage with the current player, who keeps the rewards. The entry must be paid already.</summary>
    public static BattleRecord Live(int stage, int seed, PlayStyle style)
    {
        var record = Begin(stage, seed, style).ToTheEnd(seed, null);
        if (record.Endless)
            Game.Current.EndGame(false, true);
        if (!HeadlessHost.RunUntil(static () => IngamePlayer.DbContext is null, 30))
            throw new InvalidOperationException($"The end of battle {seed} in stage {stage} was not saved.");
        Scenes.Register(Rest, static () => { });
        Scenes.Load(Rest);
        Time.Scale = 1; // the end of a battle has stopped the time, and this scene doesn't reset it
        HeadlessHost.Frames();
        return record;
    }

    private static BattleRun Begin(int stage, int seed, PlayStyle style)
    {
        IngameScene.Register();
        IngamePlayer.DbContext = null;
        IngameManager.s_startData = new GameInitData { StageKey = stage, CharacterKeys = Player.Character.Party };
        Scenes.Load(IngameScene.Name);
        if (!HeadlessHost.RunUntil(static () => IngameManager.Instance.Initialized, 5))
            throw new InvalidOperationException($"Stage {stage} did not start.");
        Game.Current.EnableReviveSystem = false;
        _ = new AutoPlayer(Game.Current, style, seed) { FollowsSkull = FollowsSkull };
        return new BattleRun(Game.Current);
    }

    private BattleRecord ToTheEnd(int seed, Film? film)
    {
        var sink = Log.Sink;
        Log.Sink = (level, where, what) =>
        {
            if (level != LogLevel.Info)
                _record.Errors.Add($"{where}: {what}");
        };
        Game.HeroStruck += Note;
        (_record.Stage, _record.Seed) = (_game.CurStage.key_number, seed);
        HeadlessHost.RunUntil(() =>
        {
            Watch();
            film?.Watch(_game.GameTime);
            return _game.IsGameEnd;
        }, GiveUp);
        if (film is { IsDone: false } && _game.IsGameEnd)
        {
            var (end, since) = (_game.GameTime, Time.RealNow); // the game time will stop, so continue with the real time
            HeadlessHost.RunUntil(() =>
            {
                film.Watch(end + Time.RealNow - since);
                return film.IsDone;
            });
        }
        Game.HeroStruck -= Note;
        Log.Sink = sink;

        (_record.Win, _record.Endless) = (!_game.CurPlayer.IsDead && _game.IsGameEnd, !_game.IsGameEnd);
        (_record.Time, _record.Level, _record.Kills, _record.Gold) = (_game.GameTime, _game.Level.Level, _game.Stage.KillCount, _game.Stage.RewardGold);
        _record.Insight = _game.Stage.RewardResearchPoint;
        foreach (var skill in _game.Skill.AttackSkills)
            _record.Dealt[skill.Info.Name_Localized] = skill.Damage;
        return _record;
    }

    private void Watch()
    {
        var time = _game.GameTime;
        var alive = _game.allMonsters.Count;
        _record.Peak = Math.Max(_record.Peak, alive);
        if (_record.FirstCard == 0 && _game.Level.Level > 1)
            _record.FirstCard = time;
        if (time >= _record.Moments.Count * BattleRecord.Every)
            _record.Moments.Add(new(_game.Level.Level, alive, _game.Stage.KillCount, _game.CurPlayer.HpRate));
        if (_game.Level.Level != _level)
            (_level, _lastCard) = (_game.Level.Level, time);
        _record.LongestWait = Math.Max(_record.LongestWait, time - _lastCard);
        if (_game.Stage.KillCount != _kills || _game.LivingBoss is not null)
            (_kills, _lastEvent) = (_game.Stage.KillCount, time);
        if (time - _lastEvent > _record.Dull)
            (_record.Dull, _record.DullFrom) = (time - _lastEvent, _lastEvent);
        if (_game is not Game_Normal walk)
            return;
        if (_met is not null && (walk.nextBossData != _met || walk.IsGameEnd))
        {
            _record.Meetings[^1].Fell = walk.CurPlayer.IsDead ? 0 : time;
            _met = null;
        }
        if (_met is null && walk.nextBossData.gen && !walk.IsGameEnd)
        {
            _met = walk.nextBossData;
            _record.Meetings.Add(new() { Name = $"{_met.bossType}{(_met.IsGuardian ? " guardian" : "")}", Met = time });
        }
    }

    private void Note(AttackResultData blow)
    {
        var from = (blow.attacker as MonsterController)?.Info.Localized_Name ?? "the Gloom";
        _record.Taken[from] = _record.Taken.GetValueOrDefault(from) + blow.realDamage;
        if (blow.realDamage >= 0.2f * blow.defencer.MaxHp)
            _record.HeavyBlows[from] = _record.HeavyBlows.GetValueOrDefault(from) + 1;
        if (_met is not null && blow.attacker == _game.LivingBoss)
            _record.Meetings[^1].Took += (float)blow.realDamage / blow.defencer.MaxHp;
        _record.LastBlow = from;
    }
}
