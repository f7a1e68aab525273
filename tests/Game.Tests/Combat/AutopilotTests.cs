using System.Numerics;
using Emberwatch.Engine;
using HVT.AutoMove;

namespace Emberwatch.Game.Tests.Combat;

public sealed class AutopilotTests : IDisposable
{
    private readonly Arena _arena = new();

    private PC Hero => _arena.Hero;

    public void Dispose() => _arena.Dispose();

    [Theory]
    [InlineData(EMoveAlgorithm.Level0, 0, -1)]
    [InlineData(EMoveAlgorithm.Level1, 0, 1)]
    [InlineData(EMoveAlgorithm.Level3, 0, 1)]
    [InlineData(EMoveAlgorithm.Cumtom1, -1, 0)]
    public void The_hero_walks_as_the_strategy_says(EMoveAlgorithm strategy, int x, int y)
    {
        _arena.Dummy(3, hp: 1_000_000);
        PlayerCharacterAiController.Attach(Hero, new AiSettings { Move = strategy });
        HeadlessHost.Run(0.3f);
        var way = Vector2.Normalize(Hero.Position - _arena.Center);
        Assert.True(Vector2.Dot(way, new Vector2(x, y)) > 0.8f, $"{way}");
    }

    /// <summary>
    /// Unknown strategy numbers are rejected without side effects. Toggling auto-move returns control to the player, whatever
    /// autopilot was active.
    /// </summary>
    [Fact]
    public void One_leads_the_hero_at_a_time()
    {
        Assert.Throws<FormatException>(() => QaFunction_Ingame.Autopilot(9, 0));
        Assert.Throws<FormatException>(() => QaFunction_Ingame.Autopilot(0, 3));
        Assert.False(AiSettings.Current.AutoControl);
        foreach (var lead in (Action[])[() => QaFunction_Ingame.Autopilot(3, 0), QaFunction_Ingame.ToggleAutoMove])
        {
            _arena.Game.m_PlayerInputController = new PlayerInputHandler();
            lead();
            Assert.IsNotType<PlayerInputHandler>(_arena.Game.m_PlayerInputController);
            QaFunction_Ingame.ToggleAutoMove();
            Assert.IsType<PlayerInputHandler>(_arena.Game.m_PlayerInputController);
            Assert.False(AiSettings.Current.AutoControl);
            HeadlessHost.Frames(2);
            Assert.Equal(Vector2.Zero, Hero.Movement.rb!.Velocity);
        }
    }

    [Fact]
    public void Who_was_bitten_flees_until_the_biter_is_dead()
    {
        var flight = new MoveLevel3();
        flight.Init(Hero);
        Hero.MaxHp = Hero.Hp = 1_000_000;
        var wolf = _arena.Dummy(1);
        Arena.SetStats(wolf, (EStat.Damage, 50));
        _arena.Game.Attack(wolf, Hero, new SkillDamageData(1));
        Assert.Equal(Hero.Position - wolf.Position, flight.CalcMovedirection(Hero.Position));
        wolf.Dead();
        Assert.NotEqual(Hero.Position - wolf.Position, flight.CalcMovedirection(Hero.Position));
    }

    [Fact]
    public void From_a_boss_he_runs_where_the_way_is_free_and_keeps_to_his_side()
    {
        _arena.Game.GenBoss(new BossMonsterGenData(53106, 1, EBossType.MidBoss1, isGuardian: false) { SpawnPosition = _arena.Center + new Vector2(2, 0) }, showWarning: false).Forget();
        Assert.True(HeadlessHost.RunUntil(() => _arena.Game.CurBoss is { } boss && Vector2.Distance(boss.Position, Hero.Position) < 4, 5));
        var away = Hero.Position - _arena.Game.CurBoss!.Position;
        var (around, straight) = (new BossMoveLevel1(), new BossMoveLevel2());
        around.Init(Hero);
        straight.Init(Hero);
        Assert.Equal(0, Vector2.Dot(around.CalcMovedirection(), away), 0.01f);
        Assert.Equal(around.CalcMovedirection(), around.CalcMovedirection());
        Assert.True(Vector2.Dot(straight.CalcMovedirection(), away) >= -0.01f);
    }
}
