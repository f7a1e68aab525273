using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Battle;

public sealed class StageTests
{
    /// <summary>Plays the whole stage automatically, while <see cref="DamageNearbyMonsters"/> damages all monsters near the hero.</summary>
    [Fact]
    public void Playing_through_the_first_stage_ends_in_a_victory()
    {
        using var battle = new BattleFixture();
        var game = (Game_Normal)battle.Game;
        _ = new AutoPlayer(game) { PathGuide = { PlannedTimePerBossZone = 40 } };
        var metBosses = new List<(bool Guardian, EBossType Slot)>();
        var states = new List<EGameState>();
        UiEventManager<UiEvent>.Instance.Register(metBosses, UiEvent.Ingame_GameStateChanged, args => states.Add((EGameState)args[1]));

        var hasEnded = HeadlessHost.RunUntil(() =>
        {
            var next = game.nextBossData;
            if (next.gen && (metBosses.Count == 0 || metBosses[^1] != (next.IsGuardian, next.bossType)))
                metBosses.Add((next.IsGuardian, next.bossType));
            if (Time.FrameCount % 20 == 0)
                DamageNearbyMonsters(battle);
            if (game.IsGameEnd)
                battle.Hero.TakeDamage(battle.Hero.MaxHp); // e.g. from a projectile of the dead boss
            return IngamePlayer.DbContext is null;
        }, timeout: 400);
        UiEventManager<UiEvent>.Instance.Unregister(metBosses);

        Assert.True(hasEnded, $"The battle did not end within {game.GameTime} s. Hero at {battle.Hero.Position}, next boss: {game.nextBossData.bossType}");
        Assert.Equal([(true, EBossType.MidBoss1), (false, EBossType.MidBoss1), (true, EBossType.FinalBoss), (false, EBossType.FinalBoss)], metBosses);
        Assert.Equal([EGameState.Boss, EGameState.Normal, EGameState.Boss, EGameState.Normal, EGameState.End], states);
        Assert.True(HVT.Game.StageEndData is { win: true, completeNewStage: true, completeNewChapter: false, curExp: > 0 });
        Assert.Contains(game.Stage.GetRewards(), it => it.key == 100001);
        Assert.False(battle.Hero.IsDead);
        Assert.Empty(battle.Errors.Lines);
    }

    /// <summary>Plays with the hero's own skills only: a new player can win the first stage, but not the tenth.</summary>
    [Theory]
    [InlineData(41001, true)]
    [InlineData(41010, false)]
    public void A_new_player_can_win_the_first_stage_but_not_the_tenth(int stage, bool win)
    {
        var won = !win;
        for (var seed = 1; seed <= 12 && won != win; seed++)
        {
            using var battle = new BattleFixture(seed, stage);
            battle.Game.EnableReviveSystem = false;
            _ = new AutoPlayer(battle.Game, PlayStyle.New, seed);
            Assert.True(HeadlessHost.RunUntil(() => IngamePlayer.DbContext is null, 600), $"Seed {seed}: the battle does not end.");
            Assert.Empty(battle.Errors.Lines);
            Assert.True(battle.Game.GameTime > 20 && battle.Game.Stage.KillCount > 20, $"seed {seed} ended after {battle.Game.GameTime} s with {battle.Game.Stage.KillCount} kills");
            won = battle.Game.Win;
        }
        Assert.Equal(win, won);
    }

    [Fact]
    public void A_battle_resumes_where_it_was_left()
    {
        using var battle = new BattleFixture();
        _ = new AutoPlayer(battle.Game);
        HeadlessHost.RunUntil(() =>
        {
            if (Time.FrameCount % 20 == 0)
                DamageNearbyMonsters(battle);
            return battle.Game.GameTime > 32;
        });
        battle.Game.Save();
        var (place, kills, wave) = (battle.Hero.Position, battle.Game.Stage.KillCount, (int)((Game_Normal)battle.Game).GetWaveTime());
        var skills = battle.Game.Skill.AllSkills.Select(it => (it.Info.key_number, it.Level)).ToList();

        HeadlessHost.RunUntilCompleted(GameManager.Instance.ChangeScene(ESceneName.Outgame));
        HeadlessHost.RunUntilCompleted(IngamePlayer.Data.Load());
        battle.Start(new GameInitData { FromSavedData = true });

        Assert.Equal(41001, battle.Game.CurStage.key_number);
        Assert.Equal((kills, wave), (battle.Game.Stage.KillCount, (int)((Game_Normal)battle.Game).GetWaveTime()));
        Assert.True(Vector2.Distance(place, battle.Hero.Position) < 0.1f);
        Assert.Equal(skills, battle.Game.Skill.AllSkills.Select(it => (it.Info.key_number, it.Level)));
        Assert.Equal(skills, battle.Game.Skills.Select(it => (it.Key, it.Level)));
        Assert.Empty(battle.Errors.Lines);
    }

    [Fact]
    public void A_resumed_battle_keeps_the_heros_health_and_offers_no_skills_of_the_maximum_level()
    {
        using var battle = new BattleFixture();
        var (skills, weapon) = (battle.Game.Skill, battle.Game.Skill.AllSkills[0].Info);
        for (var level = 1; level < Table.Const.max_skill_level; level++)
            skills.LearnSkill(weapon);
        var healthSkill = Table.Skill.Values.First(static it => it.skill_type == ESkillCategory.buff && it.GetBuffType(1).stat == EStat.MaxHp);
        skills.LearnSkill(healthSkill);
        skills.LearnSkill(healthSkill);
        battle.Hero.TakeDamage(battle.Hero.MaxHp / 3);
        var (hp, max) = (battle.Hero.Hp, battle.Hero.MaxHp);
        battle.Game.Save();

        HeadlessHost.RunUntilCompleted(GameManager.Instance.ChangeScene(ESceneName.Outgame));
        HeadlessHost.RunUntilCompleted(IngamePlayer.Data.Load());
        battle.Start(new GameInitData { FromSavedData = true });

        Assert.Equal((hp, max, hp), (battle.Hero.Hp, battle.Hero.MaxHp, battle.Hero.Cache.Hp));
        battle.Game.Skill.AddPoint(1);
        Assert.DoesNotContain(weapon, battle.Game.Skill.GetCurrentSelections());
    }

    [Fact]
    public void The_magnetic_field_only_moves_forward_and_damages_heroes_inside_it()
    {
        using var battle = new BattleFixture();
        var (path, parent, controller) = (battle.Game.CurrentMap.Nodes, new SceneObject("Gloom"), new MagneticFieldController());
        controller.Initialize(path, parent, ResourceManager.LoadAsset<Template>("Maps/mapBackGround/magneticField")!, speed: 60, damage: 40);
        HeadlessHost.RunFor(0.1f);
        controller.StartMove(path[20]);
        HeadlessHost.RunFor(2);
        controller.StartMove(path[10]);
        HeadlessHost.RunFor(0.5f);
        Assert.Equal(path[20].position, parent.Children[0].Position);
        Assert.Equal(Enumerable.Range(0, 9).Select(it => path[1 + 2 * it].position), parent.Children.Skip(1).Select(static it => it.Position));

        battle.Hero.SetPosition(path[8].position);
        HeadlessHost.RunFor(0.2f);
        Assert.True(battle.Hero.Object.Get<Magnetic>()!.Enabled);
        battle.Hero.SetPosition(path[24].position);
        HeadlessHost.RunFor(0.2f);
        Assert.False(battle.Hero.Object.Get<Magnetic>()!.Enabled);
        Assert.Empty(battle.Errors.Lines);
    }

    [Fact]
    public void A_battle_leaves_nothing_behind_in_the_next_scene()
    {
        using var battle = new BattleFixture();
        _ = new AutoPlayer(battle.Game);
        HeadlessHost.RunFor(15);
        DamageNearbyMonsters(battle);
        HeadlessHost.RunFor(1);
        HeadlessHost.RunUntilCompleted(GameManager.Instance.ChangeScene(ESceneName.Outgame));
        HeadlessHost.RunFor(5);
        Assert.Empty(Scenes.Roots);
        Assert.Empty(IngamePickUpObject._allPickups);
        Assert.Equal(1, Time.Scale);
        Assert.Empty(battle.Errors.Lines);
    }

    private static void DamageNearbyMonsters(BattleFixture battle)
    {
        foreach (var monster in battle.Game.allMonsters.ToArray())
            if (!monster.IsDead && Vector2.Distance(monster.Position, battle.Hero.Position) < 5)
                monster.TakeDamage(1 + monster.MaxHp / (monster == battle.Game.CurBoss ? 20 : 4));
    }
}
