using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Ui;

public sealed class ViewTests : UiTestBase
{
    private readonly TemplateFolder _templates = new();

    [ResourcePath("UI/A")]
    public class ScreenA : UiView, IQueueableView
    {
        public List<string> Story { get; } = [];

        public Exception? Fails { get; set; }

        public override void OnShow() => Story.Add("show");

        public override void OnHide() => Story.Add("hide");

        public void Setup(IQueueableViewData? data) => Story.Add(Fails is null ? "setup" : throw Fails);
    }

    [ResourcePath("UI/B")]
    public sealed class ScreenB : ScreenA;

    [ResourcePath("UI/C")]
    public sealed class ScreenC : ScreenA;

    [ResourcePath("UI/Gated")]
    public sealed class GatedScreen : UiView
    {
        public override EUnlockContent UnlockContent => EUnlockContent.shop;
    }

    [ResourcePath("UI/Timed")]
    public sealed class TimedScreen : TimedUiView;

    /// <summary>Runs until the test ends it.</summary>
    public sealed class SlowAnimation : UiViewAnimation
    {
        public TaskCompletionSource Playing = new();

        public override Task Play() => (Playing = new TaskCompletionSource()).Task;
    }

    public ViewTests()
    {
        foreach (var name in (string[])["A", "B", "C"])
            _templates.Write($"UI/{name}", $"<Screen{name} fill=\"All\" />");
        _templates.Write("UI/Gated", "<GatedScreen />");
        _templates.Write("UI/Timed", "<TimedScreen time=\"1\" />");
    }

    public override void Dispose()
    {
        UiServices.IsContentsUnlocked = static _ => true;
        base.Dispose();
        _templates.Dispose();
    }

    private static ScreenA Slow()
    {
        var view = UiManager.Get<ScreenA>();
        view.Active = view.Object.Add<SlowAnimation>();
        view.Deactive = new SceneObject("hide").Add<SlowAnimation>();
        return view;
    }

    private static void End(UiViewAnimation? animation) => ((SlowAnimation)animation!).Playing.SetResult();

    [Fact]
    public void A_view_without_animations_arrives_and_leaves_inside_the_call()
    {
        var view = UiManager.Get<ScreenA>();
        var states = new List<EUiState>();
        view.stateChanged += states.Add;
        Assert.False(view.Object.Active);

        view.Show();
        view.Show();
        Assert.True(view.Object.Active);
        view.Hide();
        Assert.False(view.Object.Active);

        Assert.Equal([EUiState.Appearing, EUiState.Appeared, EUiState.Disappearing, EUiState.Disappeared], states);
        Assert.Equal(["show", "hide"], view.Story);
    }

    [Fact]
    public void Whatever_was_asked_for_last_wins()
    {
        var view = Slow();
        view.Show();
        view.Hide();
        End(view.Active);
        Assert.Equal(EUiState.Disappearing, view.State);

        view.Show();
        End(view.Deactive);
        Assert.Equal((EUiState.Appearing, true), (view.State, view.Object.Active));
        End(view.Active);
        Assert.Equal(EUiState.Appeared, view.State);

        view.Hide();
        view.HideImmediate();
        End(view.Deactive);
        Assert.Equal(EUiState.Disappeared, view.State);
    }

    [Fact]
    public void A_change_of_scene_ends_a_running_animation_and_the_view_still_arrives()
    {
        var view = Slow();
        view.Show();
        ((SlowAnimation)view.Active!).Playing.SetCanceled();
        Assert.Equal(EUiState.Appeared, view.State);
        view.Hide();
        ((SlowAnimation)view.Deactive!).Playing.SetCanceled();
        Assert.Equal((EUiState.Disappeared, false), (view.State, view.Object.Active));

        view.Show();
        ((SlowAnimation)view.Active!).Playing.SetException(new InvalidOperationException("broken"));
        Assert.Equal(EUiState.Appearing, view.State);
        Assert.Contains("broken", Assert.Single(Logged), StringComparison.Ordinal);
    }

    [Fact]
    public void Add_keeps_the_screen_below_in_sight_and_change_brings_it_back_later()
    {
        var a = UiManager.Add<ScreenA>();
        var b = UiManager.Add<ScreenB>();
        Assert.True(a.IsActive);
        UiManager.Pop(b, true);
        Assert.Equal(["show"], a.Story);

        UiManager.Change<ScreenB>();
        Assert.False(a.IsActive);
        UiManager.Pop<ScreenB>();
        Assert.Equal(["show", "hide", "show"], a.Story);
        Assert.Same(a, UiManager.LastView);
    }

    [Fact]
    public void Popping_closes_one_view_or_everything_above_it()
    {
        var (a, b, c) = (UiManager.Add<ScreenA>(), UiManager.Add<ScreenB>(), UiManager.Add<ScreenC>());
        UiManager.Pop(b, true);
        Assert.Equal((true, false, true), (a.IsActive, b.IsActive, c.IsActive));

        UiManager.Add(b);
        UiManager.Pop(c, false);
        Assert.Equal((true, false, false), (a.IsActive, b.IsActive, c.IsActive));

        UiManager.Pop(c, false); // not on the stack: closes all views
        Assert.True(UiManager.IsEmpty);
        Assert.False(a.IsActive);
    }

    [Fact]
    public void A_locked_screen_stays_shut_and_says_when_it_opens()
    {
        Table.LoadPlain(static name => name == "unlock" ? """{"list":[{"key_number":1,"content":"shop","desc":"button_common_ok"}]}""" : null);
        UiServices.IsContentsUnlocked = static content => content != EUnlockContent.shop;
        var changes = 0;
        UiManager.onUiChanged += Count;

        var view = UiManager.Add<GatedScreen>();

        UiManager.onUiChanged -= Count;
        Assert.Equal((false, true, 0), (view.IsActive, UiManager.IsEmpty, changes));
        Assert.Equal("OK", UiManager.StaticRoot.toastMessage.GetInChildren<ToastMessage>()!.msg.Value);

        void Count() => changes++;
    }

    [Fact]
    public void A_timed_view_closes_itself_also_while_the_game_is_paused()
    {
        Time.Scale = 0;
        var view = UiManager.Add<TimedScreen>();
        HeadlessHost.Run(0.9f);
        Assert.True(view.IsActive);
        HeadlessHost.Run(0.2f);
        Assert.False(view.IsActive);
    }

    [Fact]
    public void Queued_views_come_one_after_another_and_a_broken_one_does_not_hold_up_the_rest()
    {
        var queue = UiManager.Instance;
        var a = queue.Enqueue<ScreenA>(null).QueueableView as ScreenA;
        var skipped = queue.Enqueue<ScreenB>(null);
        skipped.Disabled = true;
        var c = (ScreenC)queue.Enqueue<ScreenC>(null).QueueableView;
        c.Fails = new KeyNotFoundException("reward");
        var again = queue.Enqueue<ScreenA>(null);
        Assert.Equal(["show", "setup"], a!.Story);
        Assert.Empty(c.Story);

        UiManager.Pop(a, true);
        HeadlessHost.Frames(2);

        Assert.Equal(["show", "hide"], c.Story);
        Assert.Equal(["show", "setup", "hide", "show", "setup"], a.Story);
        Assert.Empty(((ScreenB)skipped.QueueableView).Story);
        Assert.Contains("reward", Assert.Single(Logged), StringComparison.Ordinal);
        Assert.Same(a, again.QueueableView);
    }

    [Fact]
    public void A_view_that_is_closed_before_its_turn_does_not_come_up_later()
    {
        var a = (ScreenA)UiManager.Instance.Enqueue<ScreenA>(null).QueueableView;
        var b = (ScreenB)UiManager.Instance.Enqueue<ScreenB>(null).QueueableView;
        UiManager.Pop(b, true);
        UiManager.Pop(a, true);
        HeadlessHost.Frames(2);
        Assert.Empty(b.Story);
    }

    [Fact]
    public void An_impatient_player_closes_only_the_window_that_is_there()
    {
        var view = Slow();
        UiManager.Instance.Enqueue<ScreenA>(null);
        UiManager.Instance.Enqueue<ScreenA>(null);
        UiManager.Pop(view, true);
        UiManager.Pop(view, true);
        End(view.Deactive);
        HeadlessHost.Frames(2);
        Assert.Equal(["show", "setup", "hide", "show", "setup"], view.Story);
    }

    [Fact]
    public void A_cover_that_two_have_opened_goes_with_the_second_also_from_under_a_window()
    {
        var cover = UiManager.Add<ScreenA>();
        UiManager.Add(cover);
        var window = UiManager.Add<ScreenB>();
        UiManager.Pop(cover, true);
        Assert.True(cover.IsActive);
        UiManager.Pop(cover, true);
        UiManager.Pop(window, true);
        Assert.False(cover.IsActive);
    }

    [Fact]
    public void A_destroyed_view_is_on_no_stack_and_the_next_scene_makes_a_new_one()
    {
        Scenes.Register("next", static () => { });
        var a = UiManager.Add<ScreenA>();
        var b = UiManager.Change<ScreenB>();
        UiManager.Add(b); // opened twice, as by two parallel requests
        UiManager.Pop(b, true);
        Assert.True(b.IsActive);

        Scenes.Load("next");

        Assert.True(UiManager.IsEmpty);
        var fresh = UiManager.Add<ScreenA>();
        Assert.NotSame(a, fresh);
        UiManager.Pop(fresh, true);
        Assert.Empty(Logged);
    }
}
