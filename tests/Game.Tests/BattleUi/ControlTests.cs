using System.Numerics;
using Emberwatch.Engine;
using Emberwatch.Game.Tests.Whole;

namespace Emberwatch.Game.Tests.BattleUi;

public sealed class ControlTests : Screened
{
    private static readonly Vector2 Thumb = new(360, 300);

    /// <summary>The hero's movement direction, rounded to one decimal.</summary>
    private Vector2 Way
    {
        get
        {
            var way = Hero.Movement.rb!.Velocity / Hero.Movement.MoveSpeed;
            return new Vector2(MathF.Round(way.X, 1), MathF.Round(way.Y, 1));
        }
    }

    [Fact]
    public void The_hero_follows_the_thumb_in_the_same_frame_and_at_full_speed()
    {
        Input.FeedPointer(Thumb, true);
        HeadlessHost.Frames(1);
        Assert.Equal(Vector2.Zero, Way);

        Input.FeedPointer(Thumb + new Vector2(3, 0), true);
        HeadlessHost.Frames(1);
        Assert.Equal(Vector2.UnitX, Way);

        Input.FeedPointer(Thumb + new Vector2(0, 300), true);
        HeadlessHost.Frames(1);
        Assert.Equal(new Vector2(0, 100), PlayerInput.move_joystick);
        Assert.Equal(Thumb + new Vector2(0, 100), UiManager.Get<Canvas_Joystick>().handle.Position);

        Input.FeedPointer(Thumb, false);
        HeadlessHost.Frames(1);
        Assert.Equal(Vector2.Zero, Way);
        Assert.False(UiManager.Get<Canvas_Joystick>().handleBg.Active);
    }

    [Theory]
    [InlineData(new[] { Key.W }, 0, 1)]
    [InlineData(new[] { Key.W, Key.Up, Key.Left }, -0.7f, 0.7f)]
    [InlineData(new[] { Key.W, Key.S }, 0, 0)]
    public void Keys_walk_where_no_thumb_pushes(Key[] keys, float x, float y)
    {
        foreach (var key in keys)
            Input.FeedKey(key, true);
        Input.FeedPointer(Thumb, true);
        HeadlessHost.Frames(1);
        Assert.Equal(new Vector2(x, y), Way);

        Input.FeedPointer(Thumb + new Vector2(40, 0), true);
        HeadlessHost.Frames(1);
        Assert.Equal(Vector2.UnitX, Way);
    }

    public static TheoryData<string, Action> Windows { get; } = new()
    {
        { "a chest", static () => HVT.Game.Current.Skill.AddSkillBox(1) },
        { "a pause", static () => { App.ReportFocus(false); App.ReportFocus(true); } },
        { "the result", static () => HVT.Game.Current.EndGame(win: true, endByUser: false) },
    };

    [Theory]
    [MemberData(nameof(Windows), DisableDiscoveryEnumeration = true)]
    public void The_thumb_that_steers_answers_no_window_that_opens_under_it(string window, Action open)
    {
        HeadlessHost.Run(1.1f); // no window opens in the first second of a battle
        open();
        Assert.True(HeadlessHost.RunUntil(static () => UiManager.TopView is not null && Finger.Reachable().Count > 0, 10), $"Nobody can answer {window}.");
        var buttons = Finger.Reachable();
        for (var (i, early) = (0, Time.RealNow + 0.4f); Time.RealNow < early; i++)
            Tap(buttons[i % buttons.Count]);
        Assert.Equal(buttons, Finger.Reachable());
        HeadlessHost.Run(0.5f);
        Tap(buttons[^1]);
        HeadlessHost.Run(0.5f);
        Assert.NotEqual(buttons, Finger.Reachable());
    }

    [Fact]
    public void Who_has_chosen_a_card_steers_before_the_others_have_left()
    {
        HeadlessHost.Run(1.1f);
        Run.Skill.AddPoint(1);
        HeadlessHost.Run(0.6f);
        Tap(UiManager.Get<Canvas_SelectSkill>().skillSlots[1].btn);
        Input.FeedPointer(Thumb, true);
        HeadlessHost.Frames(1);
        Input.FeedPointer(Thumb + new Vector2(40, 0), true);
        Assert.Equal(0, Time.Scale);
        HeadlessHost.Run(0.5f);
        Assert.Equal(Vector2.UnitX, Way);
    }

    [Fact]
    public void One_shortcut_a_frame_reaches_the_newest_window_first()
    {
        var heard = new List<string>();
        InputManager.Instance.Register(this, Key.Z, _ => heard.Add("old Z"));
        InputManager.Instance.Register(this, Key.X, _ => heard.Add("old X"));
        InputManager.Instance.Register(heard, Key.Z, _ => heard.Add("new Z"));

        Press(Key.X, Key.Z);
        InputManager.Instance.Unregister(heard);
        Press(Key.Z);
        InputManager.Instance.Unregister(this);

        Assert.Equal(["new Z", "old Z", "old Z"], heard);
    }

    [Fact]
    public void Escape_and_another_window_pause_once()
    {
        Press(Key.Escape);
        Assert.True(IsOpen<Canvas_Pause>());
        Assert.Equal(0, Time.Scale);

        App.ReportFocus(false);
        App.ReportFocus(true);
        Press(Key.Escape);
        HeadlessHost.Run(0.5f);
        Assert.Equal((false, 1), (IsOpen<Canvas_Pause>(), Time.Scale));

        App.ReportFocus(false);
        App.ReportFocus(true);
        HeadlessHost.Run(0.5f);
        Assert.True(IsOpen<Canvas_Pause>());
        UiManager.Get<Canvas_Pause>().OnClick_Continue();
        HeadlessHost.Run(0.5f);
        Assert.Equal((false, 1), (IsOpen<Canvas_Pause>(), Time.Scale));
    }

    [Fact]
    public void Who_pauses_by_himself_may_go_on_at_once()
    {
        Press(Key.Escape);
        HeadlessHost.Run(0.2f);
        Tap(UiManager.Get<Canvas_Pause>().btnContinue);
        Assert.False(IsOpen<Canvas_Pause>());
    }

    [Fact]
    public void Nothing_goes_on_without_a_player_who_left_while_the_fight_stood_still()
    {
        IngameManager.Instance.Pause(this);
        App.ReportFocus(false);
        IngameManager.Instance.UnPause(this);
        HeadlessHost.Frames(2);
        App.ReportFocus(true);

        Assert.Equal((true, 0), (IsOpen<Canvas_Pause>(), Time.Scale));
    }

    [Fact]
    public void The_lesson_of_walking_goes_when_the_player_walks_and_comes_back_when_he_rests()
    {
        HeadlessHost.Run(1.2f);
        var guide = UiManager.SceneRoot.safeArea.Child("Canvas_Joystick_Guide")!;
        Assert.True(guide.Active);

        Input.FeedPointer(Thumb, true);
        HeadlessHost.Frames(2);
        Input.FeedPointer(Thumb, false);
        HeadlessHost.Run(4.5f);
        Assert.False(guide.Active);
        HeadlessHost.Run(1);
        Assert.True(guide.Active);
    }
}
