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
    public void The_hero_moves_according_to_the_chosen_strategy(EMoveAlgorithm strategy, int x, int y)
    {
        _arena.SpawnDummy(3, hp: 1_000_000);
        PlayerCharacterAiController.Attach(Hero, new AiSettings { Move = strategy });
        HeadlessHost.RunFor(0.3f);
        var direction = Vector2.Normalize(Hero.Position - _arena.Center);
        Assert.True(Vector2.Dot(direction, new Vector2(x, y)) > 0.8f, $"{direction}");
    }

    /// <summary>
    /// Unknown strategy numbers are rejected without side effects. Toggling the AutoPlayer returns control to the player, whatever
    /// autopilot was active.
    /// </summary>
    [Fact]
    public void Only_one_autopilot_or_the_player_controls_the_hero()
    {
        Assert.Throws<FormatException>(() => QaFunction_Ingame.StartAutopilot(9, 0));
        Assert.Throws<FormatException>(() => QaFunction_Ingame.StartAutopilot(0, 3));
        Assert.False(AiSettings.Current.AutoControl);
        foreach (var startAutopilot in (Action[])[() => QaFunction_Ingame.StartAutopilot(3, 0), QaFunction_Ingame.ToggleAutoPlayer])
        {
            _arena.Game.m_PlayerInputController = new PlayerInputHandler();
            startAutopilot();
            Assert.IsNotType<PlayerInputHandler>(_arena.Game.m_PlayerInputController);
            QaFunction_Ingame.ToggleAutoPlayer();
            Assert.IsType<PlayerInputHandler>(_arena.Game.m_PlayerInputController);
            Assert.False(AiSettings.Current.AutoControl);
            HeadlessHost.RunFrames(2);
            Assert.Equal(Vector2.Zero, Hero.Movement.rb!.Velocity);
        }
    }

    [Fact]
    public void The_hero_flees_from_his_attacker_until_it_is_dead()
    {
        var algorithm = new MoveLevel3();
        algorithm.Init(Hero);
        Hero.MaxHp = Hero.Hp = 1_000_000;
        var wolf = _arena.SpawnDummy(1);
        Arena.SetStats(wolf, (EStat.Damage, 50));
        _arena.Game.Attack(wolf, Hero, new SkillDamageData(1));
        Assert.Equal(Hero.Position - wolf.Position, algorithm.CalcMovedirection(Hero.Position));
        wolf.Dead();
        Assert.NotEqual(Hero.Position - wolf.Position, algorithm.CalcMovedirection(Hero.Position));
    }

    [Fact]
    public void The_hero_circles_a_boss_or_runs_away_from_it()
    {
        _arena.Game.GenBoss(new BossMonsterGenData(53106, 1, EBossType.MidBoss1, isGuardian: false) { SpawnPosition = _arena.Center + new Vector2(2, 0) }, showWarning: false).Forget();
        Assert.True(HeadlessHost.RunUntil(() => _arena.Game.CurBoss is { } boss && Vector2.Distance(boss.Position, Hero.Position) < 4, 5));
        var awayFromBoss = Hero.Position - _arena.Game.CurBoss!.Position;
        var (circling, fleeing) = (new BossMoveLevel1(), new BossMoveLevel2());
        circling.Init(Hero);
        fleeing.Init(Hero);
        Assert.Equal(0, Vector2.Dot(circling.CalcMovedirection(), awayFromBoss), 0.01f);
        Assert.Equal(circling.CalcMovedirection(), circling.CalcMovedirection());
        Assert.True(Vector2.Dot(fleeing.CalcMovedirection(), awayFromBoss) >= -0.01f);
    }
}
