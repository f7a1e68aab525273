namespace HVT;

/// <summary>Plays one battle to its end and writes down what happened.</summary>
internal sealed class BattleRun
{
    private const float GiveUp = 900;

    private readonly BattleRecord _record = new();
    private readonly Game _game;
    private BossMonsterGenData? _met;
    private float _lastEvent, _lastCard;
    private int _kills;
    private int _level = 1;

    private BattleRun(Game game) => _game = game;

    /// <summary>Needs the mounted content and loaded tables.</summary>
    public static BattleRecord Play(int stage, int seed, PlayStyle style, HeroStrength strength, Film? film = null, string skills = "")
    {
        HeadlessHost.Begin();
        GameManager.DestroyInstance();
        ServerManager.Server = new MemoryServer();
        HeadlessHost.Finish(GameManager.Instance.Initialize());
        // That took as many frames as the machine liked; from here on equal seeds give equal battles.
        HeadlessHost.Begin();
        GlobalRandom.Seed(seed);
        IngamePlayer.DbContext = null;
        Dress();
        IngameManager.s_startData = new GameInitData { StageKey = stage, CharacterKeys = [Hero, Hero == 30002 ? 30001 : 30002] };
        Scenes.Load(IngameScene.Name);
        HeadlessHost.RunUntil(static () => IngameManager.Instance.Initialized, 5);
        if (Hero != 30001)
        {
            var (one, rowan) = (Table.Character[Hero], Table.Character[30001]);
            strength = new(strength.Damage + (one.dmg - rowan.dmg) + (one.level_dmg - rowan.level_dmg) * HeroLevel, strength.Health + (one.hp - rowan.hp) + (one.level_hp - rowan.level_hp) * HeroLevel);
        }
        strength.ApplyTo(Game.Current);
        Game.Current.EnableReviveSystem = false;
        foreach (var skill in skills.Split(',', StringSplitOptions.RemoveEmptyEntries))
            QaFunction_Ingame.LearnSkill(int.Parse(skill.Split(':')[0]), skill.Contains(':') ? int.Parse(skill[(skill.IndexOf(':') + 1)..]) : 1);
        _ = new AutoPlayer(Game.Current, style, seed) { FollowsSkull = FollowsSkull };
        return new BattleRun(Game.Current).Play(seed, film);
    }

    public static int Hero = 30001, HeroLevel = 1, HeroRank = 1, Weapon;

    public static bool FollowsSkull;

    private static void Dress()
    {
        if (Weapon > 0)
        {
            var piece = Player.Equipment.AddItemsToInventory([new EquipmentData(Weapon)])[0];
            HeadlessHost.Finish(piece.SendRequest_EquipItem());
        }
        foreach (var hero in Player.Character.CharacterCaches)
        {
            var data = (CharacterData)typeof(CharacterCache).GetField("_data", System.Reflection.BindingFlags.NonPublic | System.Reflection.BindingFlags.Instance)!.GetValue(hero)!;
            if (hero.Key == Hero)
                (data.rank, data.unlocked, data.level) = (HeroRank, true, HeroLevel);
        }
    }

    private BattleRecord Play(int seed, Film? film)
    {
        var sink = Log.Sink;
        Log.Sink = (level, where, what) =>
        {
            if (level != LogLevel.Info)
                _record.Errors.Add($"{where}: {what}");
        };
        Game.HeroStruck += Note;
        _record.Seed = seed;
        HeadlessHost.RunUntil(() =>
        {
            Watch();
            film?.Watch(_game.GameTime);
            return _game.IsGameEnd;
        }, GiveUp);
        if (film is { IsDone: false } && _game.IsGameEnd)
        {
            var (end, since) = (_game.GameTime, Time.RealNow); // soon the world stands still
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
            _record.Dealt[skill.Info.Name_Localized] = DamageRecorder.GetValue(skill.Info.key_number);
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
        _record.LastBlow = from;
    }
}
