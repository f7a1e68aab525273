using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Battle;

public sealed class StageTests
{
    /// <summary>Plays the whole stage automatically, while <see cref="DamageNearbyMonsters"/> damages all monsters near the hero.</summary>
    [Fact]
    public void A_walk_through_the_first_stage_ends_in_a_victory()
    {
        using var field = new BattleFixture();
        var walk = (Game_Normal)field.Game;
        _ = new AutoPlayer(walk) { PathGuide = { SectionDuration = 40 } };
        var met = new List<(bool Guardian, EBossType Slot)>();
        var states = new List<EGameState>();
        UiEventManager<UiEvent>.Instance.Register(met, UiEvent.Ingame_GameStateChanged, args => states.Add((EGameState)args[1]));

        var over = HeadlessHost.RunUntil(() =>
        {
            var next = walk.nextBossData;
            if (next.gen && (met.Count == 0 || met[^1] != (next.IsGuardian, next.bossType)))
                met.Add((next.IsGuardian, next.bossType));
            if (Time.FrameCount % 20 == 0)
                DamageNearbyMonsters(field);
            return IngamePlayer.DbContext is null;
        }, timeout: 400);
        UiEventManager<UiEvent>.Instance.Unregister(met);

        Assert.True(over, $"The battle did not end within {walk.GameTime} s. Hero at {field.Hero.Position}, next boss: {walk.nextBossData.bossType}");
        Assert.Equal([(true, EBossType.MidBoss1), (false, EBossType.MidBoss1), (true, EBossType.FinalBoss), (false, EBossType.FinalBoss)], met);
        Assert.Equal([EGameState.Boss, EGameState.Normal, EGameState.Boss, EGameState.Normal, EGameState.End], states);
        Assert.True(HVT.Game.StageEndData is { win: true, completeNewStage: true, completeNewChapter: false, curExp: > 0 });
        Assert.Contains(walk.Stage.GetRewards(), it => it.key == 100001);
        Assert.Empty(field.Errors.Lines);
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
            using var field = new BattleFixture(seed, stage);
            field.Game.EnableReviveSystem = false;
            _ = new AutoPlayer(field.Game, PlayStyle.New, seed);
            Assert.True(HeadlessHost.RunUntil(() => IngamePlayer.DbContext is null, 600), $"Seed {seed}: the battle does not end.");
            Assert.Empty(field.Errors.Lines);
            Assert.True(field.Game.GameTime > 20 && field.Game.Stage.KillCount > 20, $"seed {seed} ended after {field.Game.GameTime} s with {field.Game.Stage.KillCount} kills");
            won = field.Game.Win;
        }
        Assert.Equal(win, won);
    }

    [Fact]
    public void A_battle_resumes_where_it_was_left()
    {
        using var field = new BattleFixture();
        _ = new AutoPlayer(field.Game);
        HeadlessHost.RunUntil(() =>
        {
            if (Time.FrameCount % 20 == 0)
                DamageNearbyMonsters(field);
            return field.Game.GameTime > 32;
        });
        field.Game.Save();
        var (place, kills, wave) = (field.Hero.Position, field.Game.Stage.KillCount, (int)((Game_Normal)field.Game).GetWaveTime());
        var skills = field.Game.Skill.AllSkills.Select(it => (it.Info.key_number, it.Level)).ToList();

        HeadlessHost.RunUntilCompleted(GameManager.Instance.ChangeScene(ESceneName.Outgame));
        HeadlessHost.RunUntilCompleted(IngamePlayer.Data.Load());
        field.Start(new GameInitData { FromSavedData = true });

        Assert.Equal(41001, field.Game.CurStage.key_number);
        Assert.Equal((kills, wave), (field.Game.Stage.KillCount, (int)((Game_Normal)field.Game).GetWaveTime()));
        Assert.True(Vector2.Distance(place, field.Hero.Position) < 0.1f);
        Assert.Equal(skills, field.Game.Skill.AllSkills.Select(it => (it.Info.key_number, it.Level)));
        Assert.Equal(skills, field.Game.Skills.Select(it => (it.Key, it.Level)));
        Assert.Empty(field.Errors.Lines);
    }

    [Fact]
    public void A_resumed_battle_keeps_the_heros_health_and_offers_no_skills_of_the_maximum_level()
    {
        using var field = new BattleFixture();
        var (skills, weapon) = (field.Game.Skill, field.Game.Skill.AllSkills[0].Info);
        for (var level = 1; level < Table.Const.max_skill_level; level++)
            skills.LearnSkill(weapon);
        var heart = Table.Skill.Values.First(static it => it.skill_type == ESkillCategory.buff && it.GetBuffType(1).stat == EStat.MaxHp);
        skills.LearnSkill(heart);
        skills.LearnSkill(heart);
        field.Hero.TakeDamage(field.Hero.MaxHp / 3);
        var (hp, max) = (field.Hero.Hp, field.Hero.MaxHp);
        field.Game.Save();

        HeadlessHost.RunUntilCompleted(GameManager.Instance.ChangeScene(ESceneName.Outgame));
        HeadlessHost.RunUntilCompleted(IngamePlayer.Data.Load());
        field.Start(new GameInitData { FromSavedData = true });

        Assert.Equal((hp, max, hp), (field.Hero.Hp, field.Hero.MaxHp, field.Hero.Cache.Hp));
        field.Game.Skill.AddPoint(1);
        Assert.DoesNotContain(weapon, field.Game.Skill.GetCurrentSelections());
    }

    [Fact]
    public void The_Gloom_only_moves_forward_and_damages_heroes_inside_it()
    {
        using var field = new BattleFixture();
        var (way, place, gloom) = (field.Game.CurrentMap.Nodes, new SceneObject("Gloom"), new MagneticFieldController());
        gloom.Initialize(way, place, ResourceManager.LoadAsset<Template>("Maps/mapBackGround/magneticField")!, speed: 60, damage: 40);
        HeadlessHost.RunFor(0.1f);
        gloom.StartMove(way[20]);
        HeadlessHost.RunFor(2);
        gloom.StartMove(way[10]);
        HeadlessHost.RunFor(0.5f);
        Assert.Equal(way[20].position, place.Children[0].Position);
        Assert.Equal(Enumerable.Range(0, 9).Select(it => way[1 + 2 * it].position), place.Children.Skip(1).Select(static it => it.Position));

        field.Hero.SetPosition(way[8].position);
        HeadlessHost.RunFor(0.2f);
        Assert.True(field.Hero.Object.Get<Magnetic>()!.Enabled);
        field.Hero.SetPosition(way[24].position);
        HeadlessHost.RunFor(0.2f);
        Assert.False(field.Hero.Object.Get<Magnetic>()!.Enabled);
        Assert.Empty(field.Errors.Lines);
    }

    [Fact]
    public void A_battle_leaves_nothing_behind_in_the_next_scene()
    {
        using var field = new BattleFixture();
        _ = new AutoPlayer(field.Game);
        HeadlessHost.RunFor(15);
        DamageNearbyMonsters(field);
        HeadlessHost.RunFor(1);
        HeadlessHost.RunUntilCompleted(GameManager.Instance.ChangeScene(ESceneName.Outgame));
        HeadlessHost.RunFor(5);
        Assert.Empty(Scenes.Roots);
        Assert.Empty(IngamePickUpObject._allPickups);
        Assert.Equal(1, Time.Scale);
        Assert.Empty(field.Errors.Lines);
    }

    private static void DamageNearbyMonsters(BattleFixture field)
    {
        foreach (var monster in field.Game.allMonsters.ToArray())
            if (!monster.IsDead && Vector2.Distance(monster.Position, field.Hero.Position) < 5)
                monster.TakeDamage(1 + monster.MaxHp / (monster == field.Game.CurBoss ? 20 : 4));
    }
}
