using System.Numerics;
using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Battle;

public sealed class HeroTests : IDisposable
{
    private readonly Field _field = new();

    private PC Hero => _field.Hero;

    private static IngameManager Manager => IngameManager.Instance;

    public void Dispose() => _field.Dispose();

    [Fact]
    public void The_hero_answers_within_a_frame_and_keeps_facing_when_standing()
    {
        var start = Hero.Position;
        Hero.SetMoveDirection(new Vector2(0, 40));
        HeadlessHost.Frames(2);
        Assert.True(Hero.Position.Y > start.Y);
        HeadlessHost.Run(1);
        Assert.Equal(Hero.Info.GetMoveSpeed(), Hero.Position.Y - start.Y, 0.15f);
        Hero.SetMoveDirection(Vector2.Zero);
        Assert.Equal((EPlayerState.Idle, Vector2.UnitY), (Hero.State, Hero.Movement.Front));
    }

    [Fact]
    public void The_ground_passes_evenly_under_a_hero_who_walks_and_his_guards_keep_their_distance()
    {
        var (camera, stone) = (Camera.Main!, Hero.Position);
        _field.Game.Skill.LearnSkill(Table.Skill[60003]);
        Hero.SetMoveDirection(Vector2.UnitY);
        HeadlessHost.Run(0.2f);
        var guards = Scenes.Roots.SelectMany(static root => root.GetAllInChildren<DefenceStatueMove>()).ToList();
        Assert.NotEmpty(guards);
        for (var i = 0; i < 80; i++)
        {
            var (seconds, before) = (1f / new[] { 30, 60, 75, 144 }[i % 4], camera.ToScreen(stone).Y);
            HeadlessHost.Frames(1, seconds);
            Assert.Equal(Hero.Movement.MoveSpeed * seconds * Camera.PixelsPerUnit, before - camera.ToScreen(stone).Y, 0.1f);
            Assert.All(guards, it => Assert.Equal(it.Radius, Vector2.Distance(it.Object.SeenPosition, Hero.Object.SeenPosition), 0.001f));
        }
    }

    [Fact]
    public void Health_stays_within_its_bounds_and_the_dead_stay_dead()
    {
        var heard = new List<string>();
        Hero.onDamaged += (_, damage) => heard.Add($"hit {damage}");
        Hero.onHpChanged += _ => heard.Add("health");
        Hero.onDead += _ => heard.Add("dead");
        Hero.TakeDamage(Hero.MaxHp - 1);
        Hero.Heal(int.MaxValue);
        Assert.Equal(Hero.MaxHp, Hero.Hp);
        heard.Clear();
        var deadly = Hero.MaxHp * 3;
        Hero.TakeDamage(deadly);
        Hero.TakeDamage(1);
        Hero.Heal(1);
        Assert.Equal([$"hit {deadly}", "health", "dead"], heard);
        Assert.Equal((0, true, 0), (Hero.Hp, Hero.IsDead, Hero.Cache.Hp));
        _field.Game.TrySwitchPlayer(); // switching heroes is no free revive
        Assert.True(Hero.IsDead);
        _field.Game.Character.ReviveByCurrency();
        Assert.Equal((Hero.MaxHp, false, 1), (Hero.Hp, Hero.IsDead, _field.Game.Character.ReviveCount));
    }

    [Fact]
    public void The_crowd_that_felled_him_lets_him_get_away()
    {
        var slime = _field.Game.TrySpawnMonsters(51101, 1, 1, Hero.Position, new PositionGetter_Circle(1))[0];
        Hero.TakeDamage(5000);
        _field.Game.Character.ReviveByCurrency();
        Hero.TakeDamage(5000);
        HeadlessHost.Run(0.9f);
        Assert.Equal(Hero.MaxHp, Hero.Hp);
        Assert.True(slime.IsDead || System.Numerics.Vector2.Distance(slime.Position, Hero.Position) > 3);

        HeadlessHost.Run(2);
        Hero.TakeDamage(400);
        Assert.True(Hero.Hp <= Hero.MaxHp - 400);
    }

    [Fact]
    public void A_bonus_counts_on_the_smallest_gems_and_coins_too()
    {
        var run = _field.Game;
        Hero.Status.AddModifier(EStat.IncXp, new StatModifier(0.08f, EModifierType.Flat, this));
        Hero.Status.AddModifier(EStat.IncGold, new StatModifier(0.15f, EModifierType.Flat, this));
        for (var i = 0; i < 100; i++)
        {
            run.AddExp(1);
            run.AddReward_Gold(1);
        }
        Assert.Equal((108, 115), (run.Level.CalcExpToLevelUp(1, run.Level.Level) + run.Level.Exp, run.Stage.RewardGold));
    }

    [Fact]
    public void Tonights_omens_take_nothing_from_the_levels_that_a_stage_gives()
    {
        var run = _field.Game;
        run.StageBuff.Grant(int.MaxValue);
        run.ApplySpecialRules([ESpecialRule.Lv11]);
        Assert.Equal((11, 0), (run.Level.Level, run.Level.Exp));
        run.AddExp(100);
        Assert.InRange(run.Level.Exp, 1, 99);
    }

    [Fact]
    public void What_is_learned_over_a_fallen_hero_begins_when_he_gets_up()
    {
        var skills = _field.Game.Skill;
        Hero.TakeDamage(5000);
        skills.LearnSkill(Table.Skill[60001]);
        skills.LearnSkill(skills.AttackSkills[0].Info);
        HeadlessHost.Run(0.5f);
        Assert.All(_field.Game.Skills, static skill => Assert.False(skill.Object.Active));

        _field.Game.Character.ReviveByAd();
        var begun = new HashSet<Skill>();
        Assert.True(HeadlessHost.RunUntil(() =>
        {
            begun.UnionWith(_field.Game.Skills.Where(static skill => skill.IsActivating));
            return begun.Count == 2;
        }, 10));
        Assert.Empty(_field.Errors.Lines);
    }

    [Theory]
    [InlineData(50, 100, 150, 75)]
    [InlineData(99, 100, 150, 148)]
    [InlineData(1, 41, 41, 1)]
    [InlineData(1, 100, 10, 1)]
    public void A_new_maximum_keeps_the_share(int hp, int max, int newMax, int expected)
    {
        (Hero.Hp, Hero.MaxHp) = (hp, max);
        Hero.SetMaxHp(newMax, maintainHpRate: true);
        Assert.Equal((expected, newMax), (Hero.Hp, Hero.MaxHp));
    }

    [Fact]
    public void Partners_trade_places_and_back()
    {
        var (first, second) = (_field.Game.Character.PcCaches[0], _field.Game.Character.PcCaches[1]);
        _field.Game.TrySwitchPlayer();
        Assert.Equal(30001, Hero.Cache.Data.chrKey);
        HeadlessHost.Run(Table.Const.player_tag_cooltime);
        Hero.Heal(first.MaxHp); // monsters may have hit the hero
        Hero.TakeDamage(100);
        _field.Game.TrySwitchPlayer();
        Assert.Equal((30002, second.MaxHp, first.MaxHp - 100), (Hero.Cache.Data.chrKey, Hero.Hp, first.Hp));
        HeadlessHost.Run(Table.Const.player_tag_cooltime + 0.1f);
        _field.Game.TrySwitchPlayer();
        Assert.Equal(30001, Hero.Cache.Data.chrKey);
        Assert.True(Hero.Hp > first.MaxHp - 100 && Hero.Hp <= first.MaxHp, "who rests heals");
        Assert.Single(_field.Game.Characters);
    }

    [Fact]
    public void Time_stands_still_while_anyone_holds_it()
    {
        object one = new(), other = new();
        Manager.Pause(one);
        Manager.Pause(other);
        Manager.SetGameSpeed(EGameSpeed.x2);
        Manager.UnPause(one);
        Assert.Equal((0, true), (Time.Scale, Manager.IsPausedBySource(other)));
        Manager.UnPause(other);
        Assert.Equal(2, Time.Scale);
        Manager.SetSlowMotion(0.3f);
        Assert.Equal(0.6f, Time.Scale);
        Manager.SetGameSpeed((EGameSpeed)7);
        Manager.SetSlowMotion(1);
        Assert.Equal(2, Time.Scale);
    }

    [Fact]
    public void Without_a_revive_left_the_run_is_lost_after_a_second()
    {
        _field.Game.EnableReviveSystem = false;
        Hero.TakeDamage(5000);
        Assert.Equal((true, EGameState.Normal), (_field.Game.IsGameEnd, _field.Game.GameState));
        _field.Game.EndGame(win: true, endByUser: false); // ignored: the battle is already lost
        HeadlessHost.Run(1.2f);
        Assert.Equal((EGameState.End, false, 0f), (_field.Game.GameState, HVT.Game.StageEndData!.win, Time.Scale));
        Assert.Null(IngamePlayer.DbContext);
    }
}
