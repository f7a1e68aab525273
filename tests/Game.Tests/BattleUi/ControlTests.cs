using System.Numerics;
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.BattleUi;

public sealed class ControlTests : BattleUiTestBase
{
    private static readonly Vector2 TouchStart = new(360, 300);

    /// <summary>The hero's movement direction, rounded to one decimal.</summary>
    private Vector2 MoveDirection
    {
        get
        {
            var direction = Hero.Movement.rb!.Velocity / Hero.Movement.MoveSpeed;
            return new Vector2(MathF.Round(direction.X, 1), MathF.Round(direction.Y, 1));
        }
    }

    [Fact]
    public void The_hero_follows_the_joystick_in_the_same_frame_and_at_full_speed()
    {
        Input.FeedPointer(TouchStart, true);
        HeadlessHost.RunFrames(1);
        Assert.Equal(Vector2.Zero, MoveDirection);

        Input.FeedPointer(TouchStart + new Vector2(3, 0), true);
        HeadlessHost.RunFrames(1);
        Assert.Equal(Vector2.UnitX, MoveDirection);

        Input.FeedPointer(TouchStart + new Vector2(0, 300), true);
        HeadlessHost.RunFrames(1);
        Assert.Equal(new Vector2(0, 100), PlayerInput.move_joystick);
        Assert.Equal(TouchStart + new Vector2(0, 100), UiManager.Get<Canvas_Joystick>().handle.Position);

        Input.FeedPointer(TouchStart, false);
        HeadlessHost.RunFrames(1);
        Assert.Equal(Vector2.Zero, MoveDirection);
        Assert.False(UiManager.Get<Canvas_Joystick>().handleBg.Active);
    }

    [Theory]
    [InlineData(new[] { Key.W }, 0, 1)]
    [InlineData(new[] { Key.W, Key.Up, Key.Left }, -0.7f, 0.7f)]
    [InlineData(new[] { Key.W, Key.S }, 0, 0)]
    public void Keys_move_the_hero_unless_the_joystick_is_used(Key[] keys, float x, float y)
    {
        foreach (var key in keys)
            Input.FeedKey(key, true);
        Input.FeedPointer(TouchStart, true);
        HeadlessHost.RunFrames(1);
        Assert.Equal(new Vector2(x, y), MoveDirection);

        Input.FeedPointer(TouchStart + new Vector2(40, 0), true);
        HeadlessHost.RunFrames(1);
        Assert.Equal(Vector2.UnitX, MoveDirection);
    }

    public static TheoryData<string, Action> WindowCases { get; } = new()
    {
        { "a chest", static () => HVT.Game.Current.Skill.AddSkillBox(1) },
        { "a pause", static () => { App.ReportFocus(false); App.ReportFocus(true); } },
        { "the result", static () => HVT.Game.Current.EndGame(win: true, endByUser: false) },
    };

    [Theory]
    [MemberData(nameof(WindowCases), DisableDiscoveryEnumeration = true)]
    public void A_window_that_opens_under_the_players_thumb_ignores_taps_at_first(string window, Action open)
    {
        HeadlessHost.RunFor(1.1f); // no window opens in the first second of a battle
        open();
        Assert.True(HeadlessHost.RunUntil(static () => UiManager.TopView is not null && TestInput.FindTappableButtons().Count > 0, 10), $"{window}: no window with buttons opened.");
        var buttons = TestInput.FindTappableButtons();
        for (var (i, early) = (0, Time.RealNow + 0.4f); Time.RealNow < early; i++)
            Tap(buttons[i % buttons.Count]);
        Assert.Equal(buttons, TestInput.FindTappableButtons());
        HeadlessHost.RunFor(0.5f);
        Tap(buttons[^1]);
        HeadlessHost.RunFor(0.5f);
        Assert.NotEqual(buttons, TestInput.FindTappableButtons());
    }

    [Fact]
    public void The_joystick_works_while_the_skill_cards_are_still_closing()
    {
        HeadlessHost.RunFor(1.1f);
        Game.Skill.AddPoint(1);
        HeadlessHost.RunFor(0.6f);
        Tap(UiManager.Get<Canvas_SelectSkill>().skillSlots[1].btn);
        Input.FeedPointer(TouchStart, true);
        HeadlessHost.RunFrames(1);
        Input.FeedPointer(TouchStart + new Vector2(40, 0), true);
        Assert.Equal(0, Time.Scale);
        HeadlessHost.RunFor(0.5f);
        Assert.Equal(Vector2.UnitX, MoveDirection);
    }

    [Fact]
    public void Only_one_shortcut_per_frame_is_handled_and_the_newest_window_comes_first()
    {
        var received = new List<string>();
        InputManager.Instance.Register(this, Key.Z, _ => received.Add("old Z"));
        InputManager.Instance.Register(this, Key.X, _ => received.Add("old X"));
        InputManager.Instance.Register(received, Key.Z, _ => received.Add("new Z"));

        Press(Key.X, Key.Z);
        InputManager.Instance.Unregister(received);
        Press(Key.Z);
        InputManager.Instance.Unregister(this);

        Assert.Equal(["new Z", "old Z", "old Z"], received);
    }

    [Fact]
    public void Escape_and_losing_focus_open_a_single_pause_menu()
    {
        Press(Key.Escape);
        Assert.True(IsOpen<Canvas_Pause>());
        Assert.Equal(0, Time.Scale);

        App.ReportFocus(false);
        App.ReportFocus(true);
        Press(Key.Escape);
        HeadlessHost.RunFor(0.5f);
        Assert.Equal((false, 1), (IsOpen<Canvas_Pause>(), Time.Scale));

        App.ReportFocus(false);
        App.ReportFocus(true);
        HeadlessHost.RunFor(0.5f);
        Assert.True(IsOpen<Canvas_Pause>());
        UiManager.Get<Canvas_Pause>().OnClick_Continue();
        HeadlessHost.RunFor(0.5f);
        Assert.Equal((false, 1), (IsOpen<Canvas_Pause>(), Time.Scale));
    }

    [Fact]
    public void After_pausing_with_Escape_the_player_can_continue_immediately()
    {
        Press(Key.Escape);
        HeadlessHost.RunFor(0.2f);
        Tap(UiManager.Get<Canvas_Pause>().btnContinue);
        Assert.False(IsOpen<Canvas_Pause>());
    }

    [Fact]
    public void If_focus_was_lost_during_a_pause_the_pause_menu_opens_instead_of_resuming()
    {
        IngameManager.Instance.Pause(this);
        App.ReportFocus(false);
        IngameManager.Instance.UnPause(this);
        HeadlessHost.RunFrames(2);
        App.ReportFocus(true);

        Assert.Equal((true, 0), (IsOpen<Canvas_Pause>(), Time.Scale));
    }

    [Fact]
    public void The_joystick_tutorial_hides_when_the_player_steers_and_returns_when_he_stops()
    {
        HeadlessHost.RunFor(1.2f);
        var guide = UiManager.SceneRoot.safeArea.FindChild("Canvas_Joystick_Guide")!;
        Assert.True(guide.Active);

        Input.FeedPointer(TouchStart, true);
        HeadlessHost.RunFrames(2);
        Input.FeedPointer(TouchStart, false);
        HeadlessHost.RunFor(4.5f);
        Assert.False(guide.Active);
        HeadlessHost.RunFor(1);
        Assert.True(guide.Active);
        Game.EndGameAfterTime(true, 3).Forget();
        HeadlessHost.RunFrames(2);
        Assert.False(guide.Active);
    }
}
