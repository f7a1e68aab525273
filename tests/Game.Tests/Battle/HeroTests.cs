/*
 * Checks the hero of a running battle: movement, health, death and revival, bonuses, switching
 * between two heroes, pausing and defeat. xUnit builds the class anew for each test, so each one
 * gets its own BattleFixture and disposes it afterwards. A test acts on the hero or the game, lets
 * HeadlessHost play frames or seconds, then compares the resulting state. Without those simulated
 * frames nothing moves, regenerates or runs out, so the order of acting, running and asserting
 * matters.
 */
using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Battle;

public sealed class HeroTests : IDisposable
{
    private readonly BattleFixture _battle = new();

    /// <summary>
    /// Read from the fixture at each use instead of being kept, so a test sees whatever hero the
    /// fixture holds at that moment.
    /// </summary>
    private PC Hero => _battle.Hero;

    private static IngameManager Manager => IngameManager.Instance;

    public void Dispose() => _battle.Dispose();

    [Fact]
    public void The_hero_reacts_within_a_frame_and_keeps_his_direction_when_stopping()
    {
        var start = Hero.Position;
        // The vector is 40 long on purpose: the distance covered in a second must still equal the
        // move speed, so only the direction counts. The tolerance of 0.15 leaves room for the two
        // frames run before that second.
        Hero.SetMoveDirection(new Vector2(0, 40));
        HeadlessHost.RunFrames(2);
        Assert.True(Hero.Position.Y > start.Y);
        HeadlessHost.RunFor(1);
        Assert.Equal(Hero.Info.GetMoveSpeed(), Hero.Position.Y - start.Y, 0.15f);
        Hero.SetMoveDirection(Vector2.Zero);
        // Stopping with a zero vector must not overwrite the facing, which stays at the unit
        // vector (0, 1).
        Assert.Equal((EPlayerState.Idle, Vector2.UnitY), (Hero.State, Hero.Movement.Front));
    }

    [Fact]
    public void The_ground_scrolls_evenly_while_the_hero_walks_and_his_statues_keep_their_distance()
    {
        var (camera, groundPoint) = (Camera.Main!, Hero.Position);
        _battle.Game.Skill.LearnSkill(Table.Skill[60003]);
        Hero.SetMoveDirection(Vector2.UnitY);
        HeadlessHost.RunFor(0.2f);
        var statues = Scenes.Roots.SelectMany(static root => root.GetAllInChildren<DefenceStatueMove>()).ToList();
        // Assert.All passes on an empty list, so without this check the distances below could go
        // untested.
        Assert.NotEmpty(statues);
        for (var i = 0; i < 80; i++)
        {
            // The frame length changes each time, 20 frames for each of the four rates, so
            // scrolling that depends on an even frame rate shows up as a jump. The fixed ground
            // point must sink on the screen by exactly the hero's step in pixels.
            var (seconds, before) = (1f / new[] { 30, 60, 75, 144 }[i % 4], camera.ToScreen(groundPoint).Y);
            HeadlessHost.RunFrames(1, seconds);
            Assert.Equal(Hero.Movement.MoveSpeed * seconds * Camera.PixelsPerUnit, before - camera.ToScreen(groundPoint).Y, 0.1f);
            Assert.All(statues, it => Assert.Equal(it.Radius, Vector2.Distance(it.Object.RenderPosition, Hero.Object.RenderPosition), 0.001f));
        }
    }

    [Fact]
    public void Health_stays_within_its_bounds_and_the_dead_stay_dead()
    {
        var events = new List<string>();
        Hero.onDamaged += (_, damage) => events.Add($"hit {damage}");
        Hero.onHpChanged += _ => events.Add("health");
        Hero.onDead += _ => events.Add("dead");
        Hero.TakeDamage(Hero.MaxHp - 1);
        // Added to any health above zero, int.MaxValue would exceed the range of int, so this
        // covers overflow as well as the upper bound.
        Hero.Heal(int.MaxValue);
        Assert.Equal(Hero.MaxHp, Hero.Hp);
        events.Clear();
        var deadly = Hero.MaxHp * 3;
        Hero.TakeDamage(deadly);
        Hero.TakeDamage(1);
        Hero.Heal(1);
        // The hit reports the full damage, three times the maximum, not the health that was lost.
        // The later damage and healing add no events because the hero is already dead.
        Assert.Equal([$"hit {deadly}", "health", "dead"], events);
        Assert.Equal((0, true, 0), (Hero.Hp, Hero.IsDead, Hero.Cache.Hp));
        _battle.Game.TrySwitchPlayer(); // switching heroes is no free revive
        Assert.True(Hero.IsDead);
        _battle.Game.Character.ReviveByCurrency();
        Assert.Equal((Hero.MaxHp, false, 1), (Hero.Hp, Hero.IsDead, _battle.Game.Character.ReviveCount));
    }

    [Fact]
    public void A_revived_hero_is_invulnerable_for_a_moment_and_pushes_monsters_away()
    {
        var slime = _battle.Game.TrySpawnMonsters(51101, 1, 1, Hero.Position, new PositionGetter_Circle(1))[0];
        Hero.TakeDamage(5000);
        _battle.Game.Character.ReviveByCurrency();
        Hero.TakeDamage(5000);
        HeadlessHost.RunFor(0.9f);
        // The second blow of 5000 would kill as the first did; full health after 0.9 seconds shows
        // that neither it nor a monster got through.
        Assert.Equal(Hero.MaxHp, Hero.Hp);
        Assert.True(slime.IsDead || System.Numerics.Vector2.Distance(slime.Position, Hero.Position) > 3);

        HeadlessHost.RunFor(2);
        Hero.TakeDamage(400);
        // By now 2.9 seconds have passed since the revival and damage counts again. Monsters may
        // have hit too, hence an upper limit instead of an exact value.
        Assert.True(Hero.Hp <= Hero.MaxHp - 400);
    }

    [Fact]
    public void Percentage_bonuses_also_count_for_single_coins_and_experience_points()
    {
        var run = _battle.Game;
        Hero.Status.AddModifier(EStat.IncXp, new StatModifier(0.08f, EModifierType.Flat, this));
        Hero.Status.AddModifier(EStat.IncGold, new StatModifier(0.15f, EModifierType.Flat, this));
        for (var i = 0; i < 100; i++)
        {
            run.AddExp(1);
            run.AddReward_Gold(1);
        }
        // A single point with 8% extra is 1.08, so rounding down at each call would lose the bonus
        // and end at 100. The fractions have to add up to 108 and 115. Experience spent on
        // level-ups is added back to get the total.
        Assert.Equal((108, 115), (run.Level.CalcExpToLevelUp(1, run.Level.Level) + run.Level.Exp, run.Stage.RewardGold));
    }

    [Fact]
    public void Stage_buffs_dont_reduce_the_starting_level_of_a_stage()
    {
        var run = _battle.Game;
        run.StageBuff.GrantBuffs(int.MaxValue);
        run.ApplySpecialRules([ESpecialRule.Lv11]);
        // The rule must give level 11 exactly, with no experience left over, even though all the
        // buffs were granted first.
        Assert.Equal((11, 0), (run.Level.Level, run.Level.Exp));
        run.AddExp(100);
        Assert.InRange(run.Level.Exp, 1, 99);
    }

    [Fact]
    public void Skills_learned_while_the_hero_is_dead_start_when_he_revives()
    {
        var skills = _battle.Game.Skill;
        Hero.TakeDamage(5000);
        skills.LearnSkill(Table.Skill[60001]);
        skills.LearnSkill(skills.AttackSkills[0].Info);
        HeadlessHost.RunFor(0.5f);
        Assert.All(_battle.Game.Skills, static skill => Assert.False(skill.Object.Active));

        _battle.Game.Character.ReviveByAd();
        var activated = new HashSet<Skill>();
        // The two skills need not be active in the same frame, so the set collects them over time
        // until both have been seen, for 10 seconds at most.
        Assert.True(HeadlessHost.RunUntil(() =>
        {
            activated.UnionWith(_battle.Game.Skills.Where(static skill => skill.IsActivating));
            return activated.Count == 2;
        }, 10));
        Assert.Empty(_battle.Errors.Lines);
    }

    [Theory]
    [InlineData(50, 100, 150, 75)]
    [InlineData(99, 100, 150, 148)]
    [InlineData(1, 41, 41, 1)]
    [InlineData(1, 100, 10, 1)]
    public void A_new_maximum_keeps_the_health_percentage(int hp, int max, int newMax, int expected)
    {
        (Hero.Hp, Hero.MaxHp) = (hp, max);
        // Health follows the ratio: 50 of 100 becomes 75 of 150, and 99 of 100 gives 148.5, which
        // ends as 148. 1 of 41 must survive an unchanged maximum, and 1 of 100 scaled to 10 would
        // be 0.1 but stays at 1, so a living hero isn't killed by the change.
        Hero.SetMaxHp(newMax, maintainHpRate: true);
        Assert.Equal((expected, newMax), (Hero.Hp, Hero.MaxHp));
    }

    [Fact]
    public void Heroes_can_be_switched_and_the_inactive_one_regenerates()
    {
        var (first, second) = (_battle.Game.Character.PcCaches[0], _battle.Game.Character.PcCaches[1]);
        _battle.Game.TrySwitchPlayer();
        Assert.Equal(30001, Hero.Cache.Data.chrKey);
        // Another switch is only possible once the cooldown has passed.
        HeadlessHost.RunFor(Table.Const.player_tag_cooltime);
        Hero.Heal(first.MaxHp); // monsters may have hit the hero
        Hero.TakeDamage(100);
        _battle.Game.TrySwitchPlayer();
        Assert.Equal((30002, second.MaxHp, first.MaxHp - 100), (Hero.Cache.Data.chrKey, Hero.Hp, first.Hp));
        HeadlessHost.RunFor(Table.Const.player_tag_cooltime + 0.1f);
        _battle.Game.TrySwitchPlayer();
        Assert.Equal(30001, Hero.Cache.Data.chrKey);
        // The first hero left with 100 health missing; having more now proves that he regenerated
        // while he was away, without passing his maximum.
        Assert.True(Hero.Hp > first.MaxHp - 100 && Hero.Hp <= first.MaxHp, "The inactive hero didn't regenerate.");
        Assert.Single(_battle.Game.Characters);
    }

    [Fact]
    public void The_game_stays_paused_until_every_source_has_resumed_it()
    {
        object one = new(), other = new();
        Manager.Pause(one);
        Manager.Pause(other);
        // A speed chosen during a pause is remembered: the scale stays 0 until the second source
        // resumes, then becomes 2.
        Manager.SetGameSpeed(EGameSpeed.x2);
        Manager.UnPause(one);
        Assert.Equal((0, true), (Time.Scale, Manager.IsPausedBySource(other)));
        Manager.UnPause(other);
        Assert.Equal(2, Time.Scale);
        Manager.SetSlowMotion(0.3f);
        // Slow motion multiplies the game speed, 2 * 0.3 = 0.6.
        Assert.Equal(0.6f, Time.Scale);
        // 7 is no valid speed and is ignored, so ending the slow motion returns to 2.
        Manager.SetGameSpeed((EGameSpeed)7);
        Manager.SetSlowMotion(1);
        Assert.Equal(2, Time.Scale);
    }

    [Fact]
    public void Without_a_revive_the_battle_is_lost_after_a_second()
    {
        _battle.Game.EnableReviveSystem = false;
        Hero.TakeDamage(5000);
        // Defeat is decided at once, but the state changes to End only after a delay, which the
        // 1.2 seconds below cover.
        Assert.Equal((true, EGameState.Normal), (_battle.Game.IsGameEnd, _battle.Game.GameState));
        _battle.Game.EndGame(win: true, endByUser: false); // ignored: the battle is already lost
        HeadlessHost.RunFor(1.2f);
        Assert.Equal((EGameState.End, false, 0f), (_battle.Game.GameState, HVT.Game.StageEndData!.win, Time.Scale));
        Assert.Null(IngamePlayer.DbContext);
    }
}
