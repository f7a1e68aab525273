using System.Collections;
using System.Numerics;

namespace Emberwatch.Engine.Tests.Kernel;

/// <summary>The engine's guarantees about hooks, frame order, coroutines and scenes, on which all game code relies.</summary>
public sealed class GameLoopTests
{
    private static readonly List<string> s_events = [];

    public GameLoopTests()
    {
        HeadlessHost.Reset();
        s_events.Clear();
    }

    private class HookRecorder : Component
    {
        protected override void OnCreate() => s_events.Add($"{Object.Name} create");
        protected override void OnEnable() => s_events.Add($"{Object.Name} enable");
        protected override void OnStart() => s_events.Add($"{Object.Name} start");
        protected override void OnUpdate() => s_events.Add($"{Object.Name} update");
        protected override void OnDisable() => s_events.Add($"{Object.Name} disable");
        protected override void OnDestroy() => s_events.Add($"{Object.Name} destroy");
    }

    private static string TakeEvents()
    {
        var events = string.Join(", ", s_events);
        s_events.Clear();
        return events;
    }

    [Fact]
    public void Create_and_enable_run_inside_the_call_and_start_before_the_first_frame()
    {
        var parent = new SceneObject("parent", active: false);
        parent.Add<HookRecorder>();
        new SceneObject("child", parent).Add<HookRecorder>();
        Assert.Equal("", TakeEvents());

        parent.SetActive(true);
        Assert.Equal("parent create, child create, parent enable, child enable", TakeEvents());

        HeadlessHost.RunFrames(2);
        Assert.Equal("parent start, child start, parent update, child update, parent update, child update", TakeEvents());

        parent.SetActive(false);
        parent.SetActive(true);
        Assert.Equal("parent disable, child disable, parent enable, child enable", TakeEvents());

        parent.DestroyNow();
        Assert.Equal("parent disable, child disable, parent destroy, child destroy", TakeEvents());
    }

    /// <summary>Moves its child to another parent when disabled, as object pools do.</summary>
    private sealed class ChildMover : Component
    {
        public SceneObject NewParent = null!;
        protected override void OnDisable() => Object.Children[0].SetParent(NewParent);
    }

    [Fact]
    public void A_child_moved_by_a_disable_hook_follows_the_active_state_of_its_new_parent()
    {
        var refuge = new SceneObject("refuge", active: false);
        var ship = new SceneObject("ship");
        ship.Add(new ChildMover { NewParent = refuge });
        new SceneObject("sailor", ship).Add<HookRecorder>();
        TakeEvents();

        ship.DestroyNow();
        Assert.Equal("sailor disable", TakeEvents());
        refuge.SetActive(true);
        Assert.Equal("sailor enable", TakeEvents());
    }

    [Fact]
    public void A_scene_is_destroyed_before_the_next_one_is_created_and_persistent_objects_stay()
    {
        Scenes.Register("old", () => new SceneObject("old").Add<HookRecorder>());
        Scenes.Register("new", () => new SceneObject("new").Add<HookRecorder>());
        Scenes.Load("old");
        var kept = new SceneObject("kept");
        Scenes.Persist(kept);
        TakeEvents();

        Scenes.Load("new");
        Assert.Equal("old disable, old destroy, new create, new enable", TakeEvents());
        Assert.True(kept.IsAlive());
    }

    private sealed class PhaseRecorder : Component, IContactListener
    {
        public void OnContactBegin(Collider other) => s_events.Add("contact");
        public void OnContactEnd(Collider other) { }
        protected override void OnPhysicsStep() => s_events.Add($"{Object.Name} step");
        protected override void OnUpdate() => s_events.Add($"{Object.Name} update");
        protected override void OnLateUpdate() => s_events.Add($"{Object.Name} late");
    }

    [Fact]
    public void Phases_run_in_a_fixed_order_and_components_in_order_of_creation()
    {
        var first = new SceneObject("a").Add<PhaseRecorder>();
        var second = new SceneObject("b").Add<PhaseRecorder>();
        HeadlessHost.RunFrames(1, 0);
        TakeEvents();

        second.Object.Add(new CircleCollider { Radius = 1, IsTrigger = true });
        new SceneObject("c").Add<Body>().Object.Add(new CircleCollider { Radius = 1 });
        second.StartCoroutine(CountingCoroutine("coroutine", null, 2));
        Tween.Value(0, 1, _ => s_events.Add("tween")).WithDuration(1);
        MainThread.Post(() => s_events.Add("posted"));
        Async.NextFrame().ContinueWith(_ => s_events.Add("awaited"), TaskContinuationOptions.ExecuteSynchronously);
        first.Object.SetAsLastSibling();
        TakeEvents();
        HeadlessHost.RunFrames(1, Time.PhysicsStep);
        Assert.Equal("posted, awaited, a step, b step, contact, a update, b update, coroutine1, tween, a late, b late", TakeEvents());
    }

    [Fact]
    public void Exceptions_are_logged_and_dont_stop_other_components()
    {
        static async Task Fail()
        {
            await Async.NextFrame();
            throw new InvalidOperationException("flow");
        }
        static IEnumerator FailLater()
        {
            yield return null;
            throw new InvalidOperationException("coroutine");
        }
        var sink = Log.Sink;
        Log.Sink = static (_, _, message) => s_events.Add(message.Split('\n')[0].TrimEnd().Split(' ')[^1]);
        try
        {
            Fail().Forget();
            MainThread.Post(static () => throw new InvalidOperationException("posted"));
            new SceneObject("unlucky").Add<ThrowingComponent>().StartCoroutine(FailLater());
            new SceneObject("other").Add<PhaseRecorder>();
            HeadlessHost.RunFrames(2, 0);
        }
        finally
        {
            Log.Sink = sink;
        }
        // A repeated error is logged only once per second.
        Assert.Equal("posted, flow, update, other update, coroutine, other late, other update, other late", TakeEvents());
    }

    private sealed class ThrowingComponent : Component
    {
        protected override void OnUpdate() => throw new InvalidOperationException("update");
    }

    private sealed class EmptyComponent : Component;

    private static IEnumerator CountingCoroutine(string name, object? wait, int times)
    {
        for (var i = 0; i < times; i++)
        {
            s_events.Add($"{name}{i}");
            yield return wait;
        }
    }

    private static IEnumerator OuterCoroutine()
    {
        s_events.Add("outer");
        yield return CountingCoroutine("inner", null, 2);
        s_events.Add("after");
    }

    [Fact]
    public void A_coroutine_starts_immediately_and_ends_when_its_object_is_deactivated()
    {
        var host = new SceneObject("host").Add<EmptyComponent>();
        host.StartCoroutine(OuterCoroutine());
        Assert.Equal("outer, inner0", TakeEvents());
        HeadlessHost.RunFrames(2);
        Assert.Equal("inner1, after", TakeEvents());

        host.StartCoroutine(CountingCoroutine("n", null, 9));
        host.Object.SetActive(false);
        host.Object.SetActive(true);
        HeadlessHost.RunFrames(3);
        Assert.Equal("n0", TakeEvents());

        host.Object.SetActive(false);
        Assert.True(host.StartCoroutine(CountingCoroutine("late", null, 1)).IsDone);
        Assert.Equal("", TakeEvents());
    }

    private sealed class CoroutineStarter : Component
    {
        protected override void OnUpdate()
        {
            s_events.Add("frame");
            if (Time.FrameCount == 1)
                StartCoroutine(CountingCoroutine("step", Wait.Seconds(0), 2));
        }
    }

    [Fact]
    public void A_wait_of_zero_seconds_takes_one_frame()
    {
        new SceneObject("starter").Add<CoroutineStarter>();
        HeadlessHost.RunFrames(3);
        Assert.Equal("frame, step0, frame, step1, frame", TakeEvents());
    }

    private static IEnumerator WaitAndRecord(Func<object> wait)
    {
        yield return wait();
        s_events.Add("awake");
    }

    [Fact]
    public void At_time_scale_zero_frames_continue_but_scaled_waits_pause()
    {
        var host = new SceneObject("host").Add<EmptyComponent>();
        Time.Scale = 0;
        host.StartCoroutine(WaitAndRecord(() => Wait.Seconds(0.1f)));
        var scaled = Async.Delay(0.1f);
        var real = Async.RealDelay(0.1f);
        HeadlessHost.RunFor(0.2f);
        Assert.Equal("", TakeEvents());
        Assert.False(scaled.IsCompleted);
        Assert.True(real.IsCompleted);

        Time.Scale = 1;
        HeadlessHost.RunFor(0.2f);
        Assert.Equal("awake", TakeEvents());
        Assert.True(scaled.IsCompleted);
    }

    [Fact]
    public void Async_methods_resume_on_the_main_thread_and_are_canceled_in_the_next_frame()
    {
        using var source = new CancellationTokenSource();
        var isCanceled = false;
        async Task Flow()
        {
            s_events.Add("first part");
            await Task.Run(() => Thread.Sleep(1));
            Assert.True(MainThread.IsCurrent);
            try
            {
                await Async.Until(() => false, source.Token);
            }
            catch (OperationCanceledException)
            {
                isCanceled = true;
            }
        }
        var flow = Flow();
        Assert.Equal("first part", TakeEvents());
        for (var i = 0; i < 50; i++)
        {
            Thread.Sleep(1);
            HeadlessHost.RunFrames();
        }
        source.Cancel();
        Assert.False(isCanceled);
        HeadlessHost.RunUntilCompleted(flow);
        Assert.True(isCanceled);
    }

    [Fact]
    public void A_handle_becomes_invalid_when_its_pooled_object_is_reused()
    {
        var component = new SceneObject("pooled").Add<EmptyComponent>();
        Handle<EmptyComponent> handle = component;
        Assert.Same(component, handle.Get());
        component.Object.IncrementGeneration();
        Assert.Null(handle.Get());
        handle = component;
        component.Object.DestroyNow();
        Assert.Null(handle.Get());
        Assert.False(component.IsAlive());
    }

    [Fact]
    public void World_positions_are_correct_below_a_mirrored_parent()
    {
        var parent = new SceneObject("parent") { LocalPosition = new(10, 0), LocalScale = new(-2, 2) };
        var child = new SceneObject("child", parent) { LocalPosition = new(1, 1), LocalRotation = 30 };
        Assert.Equal(new Vector2(8, 2), child.Position);
        Assert.Equal(-30, child.Rotation, 3);
        child.SetParent(null);
        Assert.Equal(new Vector2(8, 2), child.Position);
        parent.LocalPosition = default;
        child.SetParent(parent, keepWorldTransform: false);
        child.Position = new(4, 4);
        Assert.Equal(new Vector2(-2, 2), child.LocalPosition);
    }
}
