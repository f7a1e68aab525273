using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Ui;

public sealed class ViewTests : UiTestBase
{
    private readonly TemplateFolder _templates = new();

    [ResourcePath("UI/A")]
    public class ScreenA : UiView, IQueueableView
    {
        public List<string> Events { get; } = [];

        public Exception? SetupError { get; set; }

        public override void OnShow() => Events.Add("show");

        public override void OnHide() => Events.Add("hide");

        public void Setup(IQueueableViewData? data) => Events.Add(SetupError is null ? "setup" : throw SetupError);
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

    /// <summary>An animation that runs until the test completes its task.</summary>
    public sealed class SlowAnimation : UiViewAnimation
    {
        public TaskCompletionSource Completion = new();

        public override Task Play() => (Completion = new TaskCompletionSource()).Task;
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

    private static ScreenA GetSlowView()
    {
        var view = UiManager.Get<ScreenA>();
        view.Active = view.Object.Add<SlowAnimation>();
        view.Deactive = new SceneObject("hide").Add<SlowAnimation>();
        return view;
    }

    private static void EndAnimation(UiViewAnimation? animation) => ((SlowAnimation)animation!).Completion.SetResult();

    [Fact]
    public void A_view_without_animations_opens_and_closes_immediately()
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
        Assert.Equal(["show", "hide"], view.Events);
    }

    [Fact]
    public void The_last_call_of_Show_or_Hide_wins()
    {
        var view = GetSlowView();
        view.Show();
        view.Hide();
        EndAnimation(view.Active);
        Assert.Equal(EUiState.Disappearing, view.State);

        view.Show();
        EndAnimation(view.Deactive);
        Assert.Equal((EUiState.Appearing, true), (view.State, view.Object.Active));
        EndAnimation(view.Active);
        Assert.Equal(EUiState.Appeared, view.State);

        view.Hide();
        view.HideImmediate();
        EndAnimation(view.Deactive);
        Assert.Equal(EUiState.Disappeared, view.State);
    }

    [Fact]
    public void A_view_still_opens_if_a_scene_change_cancels_its_animation()
    {
        var view = GetSlowView();
        view.Show();
        ((SlowAnimation)view.Active!).Completion.SetCanceled();
        Assert.Equal(EUiState.Appeared, view.State);
        view.Hide();
        ((SlowAnimation)view.Deactive!).Completion.SetCanceled();
        Assert.Equal((EUiState.Disappeared, false), (view.State, view.Object.Active));

        view.Show();
        ((SlowAnimation)view.Active!).Completion.SetException(new InvalidOperationException("broken"));
        Assert.Equal(EUiState.Appearing, view.State);
        Assert.Contains("broken", Assert.Single(LogLines), StringComparison.Ordinal);
    }

    [Fact]
    public void Add_keeps_the_view_below_visible_and_Change_hides_it_until_the_next_pop()
    {
        var a = UiManager.Add<ScreenA>();
        var b = UiManager.Add<ScreenB>();
        Assert.True(a.IsActive);
        UiManager.Pop(b, true);
        Assert.Equal(["show"], a.Events);

        UiManager.Change<ScreenB>();
        Assert.False(a.IsActive);
        UiManager.Pop<ScreenB>();
        Assert.Equal(["show", "hide", "show"], a.Events);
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
    public void Opening_a_locked_view_only_tells_the_player_when_it_unlocks()
    {
        Table.LoadFromJson(static name => name == "unlock" ? """{"list":[{"key_number":1,"content":"shop","desc":"button_common_ok"}]}""" : null);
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
    public void A_timed_view_closes_itself_even_while_the_game_is_paused()
    {
        Time.Scale = 0;
        var view = UiManager.Add<TimedScreen>();
        HeadlessHost.RunFor(0.9f);
        Assert.True(view.IsActive);
        HeadlessHost.RunFor(0.2f);
        Assert.False(view.IsActive);
    }

    [Fact]
    public void Queued_views_open_one_after_another_and_a_failing_one_doesnt_block_the_others()
    {
        var queue = UiManager.Instance;
        var a = queue.Enqueue<ScreenA>(null).QueueableView as ScreenA;
        var skipped = queue.Enqueue<ScreenB>(null);
        skipped.Disabled = true;
        var c = (ScreenC)queue.Enqueue<ScreenC>(null).QueueableView;
        c.SetupError = new KeyNotFoundException("reward");
        var again = queue.Enqueue<ScreenA>(null);
        Assert.Equal(["show", "setup"], a!.Events);
        Assert.Empty(c.Events);

        UiManager.Pop(a, true);
        HeadlessHost.RunFrames(2);

        Assert.Equal(["show", "hide"], c.Events);
        Assert.Equal(["show", "setup", "hide", "show", "setup"], a.Events);
        Assert.Empty(((ScreenB)skipped.QueueableView).Events);
        Assert.Contains("reward", Assert.Single(LogLines), StringComparison.Ordinal);
        Assert.Same(a, again.QueueableView);
    }

    [Fact]
    public void A_queued_view_that_is_closed_early_never_opens()
    {
        var a = (ScreenA)UiManager.Instance.Enqueue<ScreenA>(null).QueueableView;
        var b = (ScreenB)UiManager.Instance.Enqueue<ScreenB>(null).QueueableView;
        UiManager.Pop(b, true);
        UiManager.Pop(a, true);
        HeadlessHost.RunFrames(2);
        Assert.Empty(b.Events);
    }

    [Fact]
    public void Closing_a_queued_view_twice_doesnt_close_the_next_one()
    {
        var view = GetSlowView();
        UiManager.Instance.Enqueue<ScreenA>(null);
        UiManager.Instance.Enqueue<ScreenA>(null);
        UiManager.Pop(view, true);
        UiManager.Pop(view, true);
        EndAnimation(view.Deactive);
        HeadlessHost.RunFrames(2);
        Assert.Equal(["show", "setup", "hide", "show", "setup"], view.Events);
    }

    [Fact]
    public void A_view_opened_twice_closes_with_the_second_pop_even_below_another_view()
    {
        var view = UiManager.Add<ScreenA>();
        UiManager.Add(view);
        var window = UiManager.Add<ScreenB>();
        UiManager.Pop(view, true);
        Assert.True(view.IsActive);
        UiManager.Pop(view, true);
        UiManager.Pop(window, true);
        Assert.False(view.IsActive);
    }

    [Fact]
    public void A_destroyed_view_leaves_the_stack_and_the_next_scene_creates_a_new_one()
    {
        Scenes.Register("next", static () => { });
        var a = UiManager.Add<ScreenA>();
        var b = UiManager.Change<ScreenB>();
        UiManager.Add(b); // opened twice, as by two parallel requests
        UiManager.Pop(b, true);
        Assert.True(b.IsActive);

        Scenes.Load("next");

        Assert.True(UiManager.IsEmpty);
        var newView = UiManager.Add<ScreenA>();
        Assert.NotSame(a, newView);
        UiManager.Pop(newView, true);
        Assert.Empty(LogLines);
    }
}
