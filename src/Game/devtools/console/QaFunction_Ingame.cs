/*
 * Fills the console with cheats for a running battle: typed commands, keyboard shortcuts and
 * buttons. RegisterCommands binds them to the static methods further down or to small lambdas that
 * fix an argument, and the same method often serves a typed command, a key and a button. The
 * battle is looked up through Game.Current or IngameManager.Instance when a command runs, not when
 * it is registered. What outlasts a command is kept elsewhere: the autopilot choice in
 * AiSettings.Current, the hit log as a subscription to Game.HeroHit, and the pause under a source
 * name in IngameManager.
 */
using System.Numerics;
using Bramwick.QA;
using HVT.AutoMove;

namespace HVT;

/// <summary>Console commands for battles.</summary>
public sealed class QaFunction_Ingame : QaFunctionsBase
{
    /// <summary>
    /// SetPause and TogglePause must use the same string, because a pause is set, lifted and
    /// queried by its source.
    /// </summary>
    public const string INGAME_PAUSE_SOURCE = "QaFunction_Ingame";

    /// <summary>
    /// AddRandomReward passes these to AddReward, so each must be a key of Table.Item_Ingame.
    /// </summary>
    private static readonly int[] s_rewardKeys = [250009, 250010, 250011, 250012, 250013];

    public override void RegisterCommands()
    {
        // Registered twice, with one and with two arguments; the short form learns one level.
        AddCommand(new StringCommand<int>("/skill", "스킬 획득", static skillKey => LearnSkill(skillKey, 1)));
        AddCommand(new StringCommand<int, int>("/skill", "스킬 획득", LearnSkill));
        AddCommand(new StringCommand("/removeSkills", "모든 스킬 제거", static () => Game.Current.Skill.RemoveAllSkills()));
        AddCommand(new StringCommand<int>("/time", " 게임시간 설정(sec)", static sec => SetTime(sec)));
        AddCommand(new StringCommand("/die", "캐릭터 사망", Die));
        AddCommand(new StringCommand("/win", "승리", static () => EndGame(true)));
        AddCommand(new StringCommand("/lose", "패배", static () => EndGame(false)));
        AddCommand(new StringCommand("/fail", "패배", static () => EndGame(false)));
        AddCommand(new StringCommand("/pause", "일시정지", static () => SetPause(true)));
        AddCommand(new StringCommand("/resume", "일시정지 해제", static () => SetPause(false)));
        AddCommand(new StringCommand("/clearMonster", "몬스터 모두 제거", ClearMonsters));
        AddCommand(new StringCommand<int>("/summon", "몬스터 생성", static monsterKey => GenMonster(monsterKey, 1)));
        AddCommand(new StringCommand<int, int>("/summon", "몬스터 생성", GenMonster));
        AddCommand(new StringCommand<int, int>("/summonGroup", "몬스터그룹 생성", GenMonsterGroup));
        AddCommand(new StringCommand<int>("/summonWave", "Wave 생성", SummonWave));
        // LevelUp has two overloads, and the delegate type picks one: this command binds the one
        // with a number, while the key and the button bind the one without.
        AddCommand(new StringCommand<int>("/level", "레벨업", LevelUp));
        AddCommand(new StringCommand<int>("/puzzle", "Puzzle Ui", ShowPuzzle));
        AddCommand(new StringCommand("/monsterWarning", "몬스터 warning ui 열기", static () => UiManager.Add<Canvas_MonsterWarning>()));
        AddCommand(new StringCommand("/bossWarning", "보스 warning ui 열기", BossWarning));
        AddCommand(new StringCommand<int>("/gold", "골드 획득", static amount => Game.Current.AddReward_Gold(amount)));
        AddCommand(new StringCommand<int, int>("/reward", "보상 획득", AddReward));
        AddCommand(new StringCommand<int>("/reward", "랜덤 보상 획득", AddRandomReward));
        AddCommand(new StringCommand("/dmgBoss", "보스에게 데미지 30% 적용", static () => DmgBoss(0.3f)));
        AddCommand(new StringCommand("/dmgPlayer", "플레이어에게 데미지 5% 적용", static () => DmgPlayer(0.05f)));
        AddCommand(new StringCommand("/invincible", "무적", static () => SetInvincible(true)));
        AddCommand(new StringCommand<bool>("/invincible", "무적", static value => SetInvincible(value)));
        AddCommand(new StringCommand<int>("/drop", "보상 드랍", static item_drop_key => DropItems(item_drop_key)));
        AddCommand(new StringCommand<int, int>("/autopilot", "자동 이동 (이동 0-4, 보스 0-2)", StartAutopilot));
        AddCommand(new StringCommand("/autopilot", "자동 이동 해제", StopAutopilot));
        AddCommand(new StringCommand("/report", "스테이지 로그", static () => IngameManager.Instance.LogIngameData(EIngameLogType.StageStart)));
        // Forget lets the periodic logging run on by itself, so the command returns at once.
        AddCommand(new StringCommand("/statistics", "스킬 데미지 통계 (1분마다)", static () => IngameManager.Instance.LogAttackStatisticPeriodically().Forget()));
        AddCommand(new StringCommand<bool>("/logHits", "피격 로그", SetHitLogging));
        AddKeyboardShortcuts();
        AddButtonCommands();
    }

    /// <summary>
    /// Lets the autopilot control the hero, in this and later battles. It plays worse than the <see cref="AutoPlayer"/>.
    /// </summary>
    /// <param name="move">An <see cref="EMoveAlgorithm"/> for normal monsters.</param>
    /// <param name="bossMove">An <see cref="EBossMoveAlgorithm"/> for boss fights.</param>
    public static void StartAutopilot(int move, int bossMove)
    {
        // Both numbers are checked before anything is stored, so a wrong one leaves the settings
        // and the current battle as they were.
        if (!Enum.IsDefined((EMoveAlgorithm)move) || !Enum.IsDefined((EBossMoveAlgorithm)bossMove))
            throw new FormatException("Expected: move from 0 to 4, bossMove from 0 to 2");
        // Changing the shared settings covers later battles; Attach below covers the battle that
        // is already running, so both steps are needed.
        var settings = AiSettings.Current;
        (settings.AutoControl, settings.Move, settings.BossMove) = (true, (EMoveAlgorithm)move, (EBossMoveAlgorithm)bossMove);
        PlayerCharacterAiController.Attach(Game.Current.CurPlayer, settings);
    }

    /// <summary>Returns the control of the hero to the player, in this and later battles.</summary>
    public static void StopAutopilot()
    {
        // Clears just the flag: the chosen algorithms stay in the settings. The running battle
        // needs the new input handler as well, because the flag alone doesn't replace its
        // controller.
        AiSettings.Current.AutoControl = false;
        Game.Current.m_PlayerInputController = new PlayerInputHandler();
    }

    /// <summary>Logs every hit on the hero, and a report when he dies.</summary>
    public static void SetHitLogging(bool value)
    {
        // Unsubscribing first keeps the handler from being attached twice, which would log each
        // hit twice. Removing a handler that isn't attached does nothing.
        Game.HeroHit -= LogHit;
        if (value)
            Game.HeroHit += LogHit;
    }

    private static void LogHit(AttackResultData hit)
    {
        // The builder belongs to the battle and is reused, so text from an earlier log has to be
        // cleared first.
        var log = Game.Current._battleLogBuilder;
        log.Clear();
        log.SetCharacters(hit.attacker, hit.defencer);
        log.SetAttackSource(hit.source);
        // A critical hit of 120 on a hero who had 500 HP before it gives "120 of 500, critical".
        log.AppendLine("damage", $"{hit.realDamage} of {hit.prevHp}{(hit.crit ? ", critical" : "")}");
        Log.Info("Battle", log.ToString());
        // The cast gives null if the attacker isn't a MonsterController, and the report is then
        // logged without one.
        if (hit.kill)
            IngameManager.Instance.LogIngameData(EIngameLogType.CharDie, hit.attacker as MonsterController);
    }

    private static void AddKeyboardShortcuts()
    {
        AddCommand(new KeyCommand(Key.Space, "일시정지 토글", TogglePause));
        AddCommand(new KeyCommand(Key.K, "몬스터 모두 제거", ClearMonsters));
        AddCommand(new KeyCommand(Key.T, "캐린터 태그", static () => Game.Current.TrySwitchPlayer()));
        AddCommand(new KeyCommand(Key.L, "레벨업", LevelUp));
        AddCommand(new KeyCommand(Key.U, "자동이동 토글", ToggleAutoPlayer));
        AddCommand(new KeyCommand(Key.I, "보스 warning ui 열기", BossWarning));
        AddCommand(new KeyCommand(Key.O, "스킬box 획득", SkillBox));
        // The value 0.05f is stored with the command and passed to DmgMonster when the key is
        // pressed.
        AddCommand(new KeyCommand<float>(Key.F6, "모든 몬스터에게 데미지 5% 적용", DmgMonster, 0.05f));
    }

    private static void AddButtonCommands()
    {
        AddCommand(new ButtonCommand("레벨업", LevelUp));
        AddCommand(new ButtonCommand("사망", Die));
        // Only pauses; pressing it again doesn't resume. The space key or /resume lifts this
        // pause, since they use the same source.
        AddCommand(new ButtonCommand("속도 x0", static () => SetPause(true)));
        foreach (var minutes in (ReadOnlySpan<int>)[0, 3, 5, 8, 10])
        {
            // Declared inside the loop so that each button captures its own value: the one for 3
            // minutes sets 180 seconds, whichever buttons are added after it.
            var seconds = minutes * 60;
            AddCommand(new ButtonCommand($"시간 {minutes}분", () => SetTime(seconds)));
        }
        AddCommand(new ButtonCommand("시간 -30초", static () => ChangeTime(-30)));
        AddCommand(new ButtonCommand("시간 +30초", static () => ChangeTime(30)));
        AddCommand(new ButtonCommand("몬스터 제거", ClearMonsters));
        AddCommand(new ButtonCommand("승리", static () => EndGame(true)));
        AddCommand(new ButtonCommand("실패", static () => EndGame(false)));
        AddCommand(new ButtonCommand("줌 아웃", static () => Zoom(true)));
        AddCommand(new ButtonCommand("줌 인", static () => Zoom(false)));
    }

    /// <summary>Learns a skill. A weapon skill replaces the current weapon skill, because the hero can only have one.</summary>
    public static void LearnSkill(int skillKey, int level)
    {
        var row = Table.Skill[skillKey];
        var skills = Game.Current.Skill;
        // Runs from the end so that removing an entry can't shift those still to be visited. The
        // weapon skill that is being learned is spared by the comparison with row, so that it can
        // gain levels instead of starting again.
        if (row.acquire_type == ESkillAcquireType.weapon)
            for (var i = skills.AttackSkills.Count - 1; i >= 0; i--)
                if (skills.AttackSkills[i].Info is { acquire_type: ESkillAcquireType.weapon } other && other != row)
                    skills.RemoveSkill(skills.AttackSkills[i]);
        // The level is the number of LearnSkill calls: 3 learns the skill three times. With 0
        // nothing is learned, but other weapon skills are already removed by then.
        for (var i = 0; i < level; i++)
            skills.LearnSkill(row);
    }

    /// <summary>
    /// Does nothing if the current game isn't a Game_Normal, because the wave time is set through
    /// that class.
    /// </summary>
    public static void SetTime(float seconds) => (Game.Current as Game_Normal)?.SetWaveTime(seconds);

    public static void ChangeTime(float seconds)
    {
        // The time can't fall below zero: at 20 seconds, a change of -30 gives 0, not -10.
        if (Game.Current is Game_Normal game)
            game.SetWaveTime(Math.Max(0, game.GetWaveTime() + seconds));
    }

    /// <summary>
    /// Deals the maximum HP as damage, whatever the hero has left, and so takes the same path as a
    /// hit instead of ending the battle directly.
    /// </summary>
    public static void Die() => Game.Current.CurPlayer.TakeDamage((int)Game.Current.CurPlayer.MaxHp);

    public static void EndGame(bool won) => Game.Current.EndGame(won, false);

    public static void SetPause(bool pause)
    {
        if (pause)
            IngameManager.Instance.Pause(INGAME_PAUSE_SOURCE);
        else
            IngameManager.Instance.UnPause(INGAME_PAUSE_SOURCE);
    }

    /// <summary>
    /// Asks about the console's own pause only. If something else has paused the battle, the first
    /// press adds a pause of the console's own and the second lifts just that one.
    /// </summary>
    public static void TogglePause() => SetPause(!IngameManager.Instance.IsPausedBySource(INGAME_PAUSE_SOURCE));

    public static void ClearMonsters()
    {
        Game.Current.KillAllMonsters();
        // The boss is handled separately, and skipped if none is alive.
        Game.Current.LivingBoss?.Dead();
    }

    /// <summary>
    /// Spawns the monsters at level 1, placed at random around the hero's current position.
    /// </summary>
    public static void GenMonster(int monsterKey, int amount) =>
        Game.Current.TrySpawnMonsters(monsterKey, 1, amount, Game.Current.CurPlayer.Position, CreateRandomPlacement());

    public static void GenMonsterGroup(int monsterGroupKey, int amount) =>
        Game.Current.TrySpawnMonsterGroup(monsterGroupKey, amount, Game.Current.CurPlayer.Position, CreateRandomPlacement());

    /// <summary>Spawns all monsters of a wave at once.</summary>
    public static void SummonWave(int waveKey)
    {
        var wave = Table.Wave[waveKey];
        // A wave names either a single monster or a group. A monster key of 0 or less means that
        // the group key counts; the wave's monster level is then not passed on.
        if (wave.monster_key > 0)
            Game.Current.TrySpawnMonsters(wave.monster_key, wave.monster_level, wave.monster_amount, Game.Current.CurPlayer.Position, CreateRandomPlacement());
        else
            GenMonsterGroup(wave.monster_group_key, wave.monster_amount);
    }

    /// <summary>
    /// Adds the XP that Level.ExpToLevelUp asks for, so the level rises through the normal XP path.
    /// </summary>
    public static void LevelUp() => Game.Current.AddExp(Game.Current.Level.ExpToLevelUp);

    public static void LevelUp(int level)
    {
        var from = Game.Current.Level.Level;
        // The XP is summed as long, so that a large total can't overflow an int, and is added in a
        // single call.
        Game.Current.AddExp(Table.Level.Values.Where(row => row.ingame_level >= from && row.ingame_level <= from + level).Sum(static row => (long)row.ingame_xp));
    }

    /// <summary>
    /// Shows the warning for the final boss of the current stage; it doesn't spawn the boss.
    /// </summary>
    public static void BossWarning() => UiManager.Add<Canvas_BossWarning>().Setup(Game.Current.CurStage.boss_final_key);

    /// <summary>Shows the puzzle, which gets a new piece after the last stage of a chapter.</summary>
    public static void ShowPuzzle(int chapter)
    {
        var puzzle = UiManager.Add<Canvas_Puzzle>();
        // SetupWithAnim is a coroutine, so it has to be started on a component; calling it alone
        // would run nothing.
        puzzle.StartCoroutine(puzzle.SetupWithAnim(chapter));
    }

    /// <summary>
    /// The last argument is false for gems and true for other item types. The key is looked up in
    /// the table first to find that type.
    /// </summary>
    public static void AddReward(int ingameObjectKey, int amount) =>
        Game.Current.AddReward_Item(ingameObjectKey, amount, Table.Item_Ingame[ingameObjectKey].item_type != EIngameItemType.gem);

    public static void AddRandomReward(int amount)
    {
        // Draws anew for each unit, so an amount of 3 gives three single rewards, which can be the
        // same one. Zero or a negative amount gives none.
        for (var i = 0; i < amount; i++)
            AddReward(s_rewardKeys.SelectRandom(), 1);
    }

    /// <summary>
    /// The offset puts the drop 2 units away from the hero on the y axis rather than on top of him.
    /// </summary>
    public static void DropItems(int dropKey) => Game.Current.DropIngameObject(dropKey, Game.Current.CurPlayer.Position + new Vector2(0, 2));

    public static void DmgPlayer(float rate)
    {
        // The rate is a share of the maximum HP, not of what is left: 0.05 of 2000 is 100. The
        // cast cuts off fractions, so 5 % of 10 HP is 0 damage.
        if (Game.Current.CurPlayer is { } hero)
            hero.TakeDamage((int)((float)hero.MaxHp * rate));
    }

    /// <summary>
    /// Without a living boss, the argument isn't evaluated either, so reading MaxHp there can't
    /// fail on null.
    /// </summary>
    public static void DmgBoss(float rate) => Game.Current.LivingBoss?.TakeDamage((int)((float)Game.Current.LivingBoss.MaxHp * rate));

    public static void DmgMonster(float rate)
    {
        // Loops over a copy, because damage can kill a monster, and a list that changes during a
        // foreach makes it throw.
        foreach (var monster in Game.Current.allMonsters.ToList())
            monster.TakeDamage((int)((float)monster.MaxHp * rate));
    }

    /// <summary>
    /// Adds a skill box with 1, 3 or 5, drawn at random.
    /// </summary>
    public static void SkillBox() => Game.Current.Skill.AddSkillBox(new[] { 1, 3, 5 }.SelectRandom());

    public static void Zoom(bool isOut)
    {
        var camera = IngameManager.Instance.Cam;
        // The table holds a percentage. With 110, step is 1.1: zooming out multiplies the current
        // zoom by 1.1, zooming in by 2 - 1.1 = 0.9. The duration below is scaled by 0.001 in the
        // same way, so 500 becomes 0.5.
        var step = Table.Const.cam_zoom_increment * 0.01f;
        camera.ZoomTo(camera.GetCurZoom() * (isOut ? step : 2 - step), Table.Const.cam_zoom_time * 0.001f).Forget();
    }

    /// <summary>Makes all party members invincible, or vulnerable again.</summary>
    public static void SetInvincible(bool value) => Game.Current.Characters.ForEach(hero => hero.IsInvincible = value);

    /// <summary>Starts or stops the <see cref="AutoPlayer"/>.</summary>
    public static void ToggleAutoPlayer()
    {
        // A PlayerInputHandler means that the player has control. With another controller,
        // StopAutopilot restores the player's and also clears the AutoControl flag, so the
        // autopilot doesn't come back in the next battle.
        if (Game.Current.m_PlayerInputController is PlayerInputHandler)
            _ = new AutoPlayer(Game.Current);
        else
            StopAutopilot();
    }

    /// <summary>
    /// The table value is scaled by 0.01, so 300 becomes a radius of 3.
    /// </summary>
    private static PositionGetter_Random CreateRandomPlacement() => new(Table.Const.monster_gen_radius * 0.01f);
}
