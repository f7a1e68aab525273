using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.BattleUi;

/// <summary>The computer goes to sleep during a battle and wakes up later.</summary>
public sealed class SleepTests : Screened
{
    private readonly HandClock _clock = new(DateTimeOffset.UtcNow);

    public SleepTests() => ServerTime.Clock = _clock;

    public override void Dispose()
    {
        base.Dispose();
        ServerTime.Clock = TimeProvider.System;
    }

    /// <summary>Advances the clock without running frames, as sleep does.</summary>
    private void Pass(double seconds)
    {
        HeadlessHost.Frames(2);
        _clock.Now += TimeSpan.FromSeconds(seconds);
        HeadlessHost.Frames(2);
    }

    private static void GoOn()
    {
        UiManager.Get<Canvas_Pause>().OnClick_Continue();
        HeadlessHost.Run(0.5f);
    }

    [Theory]
    [InlineData(EGameSpeed.x1, 1)]
    [InlineData(EGameSpeed.x2, 2)]
    public void The_fight_is_paused_once_and_only_for_sleep(EGameSpeed speed, float scale)
    {
        IngameManager.Instance.SetGameSpeed(speed);
        Pass(2); // a slow frame
        Pass(-3600); // the system clock was corrected
        Assert.Equal((false, scale), (IsOpen<Canvas_Pause>(), Time.Scale));
        for (var i = 0; i < 2; i++)
        {
            Pass(600);
            Assert.Equal((true, 0), (IsOpen<Canvas_Pause>(), Time.Scale));
            Pass(600);
            GoOn();
            Assert.Equal((false, scale), (IsOpen<Canvas_Pause>(), Time.Scale));
        }
    }

    [Fact]
    public void What_waits_for_an_answer_already_needs_no_pause()
    {
        Run.Skill.AddPoint(1);
        Assert.True(HeadlessHost.RunUntil(IsOpen<Canvas_SelectSkill>, 2));
        HeadlessHost.Run(0.6f);
        Pass(600);
        Press(Key.Z);
        HeadlessHost.Run(0.5f);
        Assert.Equal((0, false, 1), (Run.Skill.Point, IsOpen<Canvas_Pause>(), Time.Scale));
    }

    [Fact]
    public void A_fallen_hero_has_all_his_time_to_get_up()
    {
        Hero.Dead();
        Pass(600);
        Assert.True(IsOpen<Canvas_Pause>());
        HeadlessHost.Run(2);
        GoOn();
        Assert.True(HeadlessHost.RunUntil(IsOpen<Canvas_Revive>, 2));
        HeadlessHost.Run(9);
        Pass(600);
        HeadlessHost.Run(9);
        Assert.Equal((true, false, false), (IsOpen<Canvas_Revive>(), IsOpen<Canvas_Pause>(), Run.IsGameEnd));
    }
}
