namespace HVT;

/// <summary>Plays a battle and records its statistics.</summary>
internal sealed class BattleRun
{
    private const float TimeLimit = 900; // seconds
    private const string EmptyScene = "Empty";

    private readonly BattleRecord _record = new();
    private readonly Game _game;
    private BossMonsterGenData? _currentBoss;
    private float _lullStartTime, _lastLevelUpTime;
    private int _killCount;
    private int _level = 1;

    private BattleRun(Game game) => _game = game;

    public static bool FollowsGuideArrow { get; set; }

    /// <summary>Plays a stage with a new player. The game's assets and tables must be loaded.</summary>
    public static BattleRecord Play(int stage, int seed, PlayStyle style, PlayerSetup playerSetup, ScreenshotSeries? screenshots = null, string skills = "")
    {
        HeadlessHost.Reset();
        GameManager.DestroyInstance();
        ServerManager.Server = new InMemoryServer();
        HeadlessHost.RunUntilCompleted(GameManager.Instance.Initialize());
        // Initializing takes a varying number of frames. Restart the game time, so that equal seeds give equal battles.
        HeadlessHost.Reset();
        GlobalRandom.Seed(seed);
        playerSetup.Apply(seed);
        var run = StartBattle(stage, seed, style);
        playerSetup.AdjustStats(run._game);
        foreach (var skill in skills.Split(',', StringSplitOptions.RemoveEmptyEntries))
            QaFunction_Ingame.LearnSkill(int.Parse(skill.Split(':')[0]), skill.Contains(':') ? int.Parse(skill[(skill.IndexOf(':') + 1)..]) : 1);
        return run.PlayToEnd(seed, screenshots);
    }

    /// <summary>Plays a stage with the current player, who keeps the rewards. The caller has to pay the entry costs first.</summary>
    public static BattleRecord PlayWithCurrentPlayer(int stage, int seed, PlayStyle style)
    {
        var record = StartBattle(stage, seed, style).PlayToEnd(seed, null);
        if (record.IsTimedOut)
            Game.Current.EndGame(false, true);
        if (!HeadlessHost.RunUntil(static () => IngamePlayer.DbContext is null, 30))
            throw new InvalidOperationException($"Stage {stage}, seed {seed}: the result of the battle was not saved.");
        Scenes.Register(EmptyScene, static () => { });
        Scenes.Load(EmptyScene);
        Time.Scale = 1; // the end of the battle has set the time scale to 0
        HeadlessHost.RunFrames();
        return record;
    }

    private static BattleRun StartBattle(int stage, int seed, PlayStyle style)
    {
        IngameScene.Register();
        IngamePlayer.DbContext = null;
        IngameManager.s_startData = new GameInitData { StageKey = stage, CharacterKeys = Player.Character.GetPartyHeroKeys(stage) };
        Scenes.Load(IngameScene.Name);
        if (!HeadlessHost.RunUntil(static () => IngameManager.Instance.Initialized, 5))
            throw new InvalidOperationException($"Stage {stage} did not start.");
        Game.Current.EnableReviveSystem = false;
        _ = new AutoPlayer(Game.Current, style, seed) { FollowsGuideArrow = FollowsGuideArrow };
        return new BattleRun(Game.Current);
    }

    private BattleRecord PlayToEnd(int seed, ScreenshotSeries? screenshots)
    {
        var sink = Log.Sink;
        Log.Sink = (level, where, what) =>
        {
            if (level != LogLevel.Info)
                _record.Errors.Add($"{where}: {what}");
        };
        Game.HeroHit += RecordHit;
        (_record.Stage, _record.Seed) = (_game.CurStage.key_number, seed);
        HeadlessHost.RunUntil(() =>
        {
            UpdateRecord();
            screenshots?.TakeDueScreenshot(_game.GameTime);
            return _game.IsGameEnd;
        }, TimeLimit);
        if (screenshots is { IsDone: false } && _game.IsGameEnd)
        {
            // Game time stops when the battle ends. Measure the time since then in real time.
            var (end, endRealTime) = (_game.GameTime, Time.RealNow);
            HeadlessHost.RunUntil(() =>
            {
                screenshots.TakeDueScreenshot(end + Time.RealNow - endRealTime);
                return screenshots.IsDone;
            });
        }
        Game.HeroHit -= RecordHit;
        Log.Sink = sink;

        (_record.Win, _record.IsTimedOut) = (!_game.CurPlayer.IsDead && _game.IsGameEnd, !_game.IsGameEnd);
        (_record.Time, _record.Level, _record.KillCount, _record.Gold) = (_game.GameTime, _game.Level.Level, _game.Stage.KillCount, _game.Stage.RewardGold);
        _record.ResearchPoints = _game.Stage.RewardResearchPoint;
        foreach (var skill in _game.Skill.AttackSkills)
            _record.DamageDealt[skill.Info.Name_Localized] = skill.Damage;
        return _record;
    }

    private void UpdateRecord()
    {
        var time = _game.GameTime;
        var monsterCount = _game.allMonsters.Count;
        _record.MaxMonsterCount = Math.Max(_record.MaxMonsterCount, monsterCount);
        if (_record.FirstLevelUpTime == 0 && _game.Level.Level > 1)
            _record.FirstLevelUpTime = time;
        if (time >= _record.Snapshots.Count * BattleRecord.SnapshotInterval)
            _record.Snapshots.Add(new(_game.Level.Level, monsterCount, _game.Stage.KillCount, _game.CurPlayer.HpRate));
        if (_game.Level.Level != _level)
            (_level, _lastLevelUpTime) = (_game.Level.Level, time);
        _record.LongestLevelUpInterval = Math.Max(_record.LongestLevelUpInterval, time - _lastLevelUpTime);
        if (_game.Stage.KillCount != _killCount || _game.LivingBoss is not null)
            (_killCount, _lullStartTime) = (_game.Stage.KillCount, time);
        if (time - _lullStartTime > _record.LongestLull)
            (_record.LongestLull, _record.LullStartTime) = (time - _lullStartTime, _lullStartTime);
        if (_game is not Game_Normal normalGame)
            return;
        if (_currentBoss is not null && (normalGame.nextBossData != _currentBoss || normalGame.IsGameEnd))
        {
            _record.BossFights[^1].KillTime = normalGame.CurPlayer.IsDead ? 0 : time;
            _currentBoss = null;
        }
        if (_currentBoss is null && normalGame.nextBossData.gen && !normalGame.IsGameEnd)
        {
            _currentBoss = normalGame.nextBossData;
            _record.BossFights.Add(new() { Name = $"{_currentBoss.bossType}{(_currentBoss.IsGuardian ? " guardian" : "")}", StartTime = time });
        }
    }

    private void RecordHit(AttackResultData hit)
    {
        var from = (hit.attacker as MonsterController)?.Info.Localized_Name ?? "the Gloom";
        _record.DamageTaken[from] = _record.DamageTaken.GetValueOrDefault(from) + hit.realDamage;
        if (hit.realDamage >= 0.2f * hit.defencer.MaxHp)
            _record.HeavyHitCounts[from] = _record.HeavyHitCounts.GetValueOrDefault(from) + 1;
        if (_currentBoss is not null && hit.attacker == _game.LivingBoss)
            _record.BossFights[^1].DamageTaken += (float)hit.realDamage / hit.defencer.MaxHp;
        _record.LastAttacker = from;
    }
}
