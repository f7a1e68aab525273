using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.BattleUi;

/// <summary>The computer goes to sleep during a battle and wakes up later.</summary>
public sealed class SleepTests : BattleUiTestBase
{
    private readonly ManualClock _clock = new(DateTimeOffset.UtcNow);

    public SleepTests() => ServerTime.Clock = _clock;

    /// <summary>Advances the clock without running frames, as sleep does.</summary>
    private void SkipTime(double seconds)
    {
        HeadlessHost.RunFrames(2);
        _clock.Now += TimeSpan.FromSeconds(seconds);
        HeadlessHost.RunFrames(2);
    }

    private static void PressContinue()
    {
        UiManager.Get<Canvas_Pause>().OnClick_Continue();
        HeadlessHost.RunFor(0.5f);
    }

    [Theory]
    [InlineData(EGameSpeed.x1, 1)]
    [InlineData(EGameSpeed.x2, 2)]
    public void The_battle_pauses_after_sleep_but_not_after_slow_frames_or_clock_changes(EGameSpeed speed, float scale)
    {
        IngameManager.Instance.SetGameSpeed(speed);
        SkipTime(2); // a slow frame
        SkipTime(-3600); // the system clock was corrected
        Assert.Equal((false, scale), (IsOpen<Canvas_Pause>(), Time.Scale));
        for (var i = 0; i < 2; i++)
        {
            SkipTime(600);
            Assert.Equal((true, 0), (IsOpen<Canvas_Pause>(), Time.Scale));
            SkipTime(600);
            PressContinue();
            Assert.Equal((false, scale), (IsOpen<Canvas_Pause>(), Time.Scale));
        }
    }

    [Fact]
    public void After_sleep_no_pause_menu_opens_over_a_window_that_already_pauses_the_battle()
    {
        Game.Skill.AddPoint(1);
        Assert.True(HeadlessHost.RunUntil(IsOpen<Canvas_SelectSkill>, 2));
        HeadlessHost.RunFor(0.6f);
        SkipTime(600);
        Press(Key.Z);
        HeadlessHost.RunFor(0.5f);
        Assert.Equal((0, false, 1), (Game.Skill.Point, IsOpen<Canvas_Pause>(), Time.Scale));
    }

    [Fact]
    public void Sleep_doesnt_use_up_the_revive_countdown()
    {
        Hero.Dead();
        SkipTime(600);
        Assert.True(IsOpen<Canvas_Pause>());
        HeadlessHost.RunFor(2);
        PressContinue();
        Assert.True(HeadlessHost.RunUntil(IsOpen<Canvas_Revive>, 2));
        HeadlessHost.RunFor(9);
        SkipTime(600);
        HeadlessHost.RunFor(9);
        Assert.Equal((true, false, false), (IsOpen<Canvas_Revive>(), IsOpen<Canvas_Pause>(), Game.IsGameEnd));
    }
}
