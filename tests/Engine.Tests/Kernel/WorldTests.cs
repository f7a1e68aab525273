using System.Collections;
using System.Numerics;

namespace Emberwatch.Engine.Tests.Kernel;

/// <summary>The engine's guarantees about hooks, frame order, routines and scenes, on which all game code relies.</summary>
public sealed class WorldTests
{
    private static readonly List<string> s_story = [];

    public WorldTests()
    {
        HeadlessHost.Begin();
        s_story.Clear();
    }

    private class Teller : Component
    {
        protected override void OnCreate() => s_story.Add($"{Object.Name} create");
        protected override void OnEnable() => s_story.Add($"{Object.Name} enable");
        protected override void OnStart() => s_story.Add($"{Object.Name} start");
        protected override void OnUpdate() => s_story.Add($"{Object.Name} update");
        protected override void OnDisable() => s_story.Add($"{Object.Name} disable");
        protected override void OnDestroy() => s_story.Add($"{Object.Name} destroy");
    }

    private static string Story()
    {
        var story = string.Join(", ", s_story);
        s_story.Clear();
        return story;
    }

    [Fact]
    public void Create_and_enable_run_inside_the_call_and_start_before_the_first_frame()
    {
        var parent = new SceneObject("parent", active: false);
        parent.Add<Teller>();
        new SceneObject("child", parent).Add<Teller>();
        Assert.Equal("", Story());

        parent.SetActive(true);
        Assert.Equal("parent create, child create, parent enable, child enable", Story());

        HeadlessHost.Frames(2);
        Assert.Equal("parent start, child start, parent update, child update, parent update, child update", Story());

        parent.SetActive(false);
        parent.SetActive(true);
        Assert.Equal("parent disable, child disable, parent enable, child enable", Story());

        parent.DestroyNow();
        Assert.Equal("parent disable, child disable, parent destroy, child destroy", Story());
    }

    /// <summary>Moves its child to another parent when disabled, as object pools do.</summary>
    private sealed class Rescuer : Component
    {
        public SceneObject Refuge = null!;
        protected override void OnDisable() => Object.Children[0].SetParent(Refuge);
    }

    [Fact]
    public void What_a_disable_hook_moves_away_is_switched_off_and_on_with_its_new_place()
    {
        var refuge = new SceneObject("refuge", active: false);
        var ship = new SceneObject("ship");
        ship.Add(new Rescuer { Refuge = refuge });
        new SceneObject("sailor", ship).Add<Teller>();
        Story();

        ship.DestroyNow();
        Assert.Equal("sailor disable", Story());
        refuge.SetActive(true);
        Assert.Equal("sailor enable", Story());
    }

    [Fact]
    public void A_scene_is_gone_whole_before_the_next_one_begins_and_what_persists_stays()
    {
        Scenes.Register("old", () => new SceneObject("old").Add<Teller>());
        Scenes.Register("new", () => new SceneObject("new").Add<Teller>());
        Scenes.Load("old");
        var kept = new SceneObject("kept");
        Scenes.Persist(kept);
        Story();

        Scenes.Load("new");
        Assert.Equal("old disable, old destroy, new create, new enable", Story());
        Assert.True(kept.Alive());
    }

    private sealed class Phases : Component, IContactListener
    {
        public void ContactBegin(Collider other) => s_story.Add("contact");
        public void ContactEnd(Collider other) { }
        protected override void OnPhysicsStep() => s_story.Add($"{Object.Name} step");
        protected override void OnUpdate() => s_story.Add($"{Object.Name} update");
        protected override void OnLateUpdate() => s_story.Add($"{Object.Name} late");
    }

    [Fact]
    public void Every_frame_goes_the_same_way_and_objects_take_turns_in_the_order_of_their_creation()
    {
        var first = new SceneObject("a").Add<Phases>();
        var second = new SceneObject("b").Add<Phases>();
        HeadlessHost.Frames(1, 0);
        Story();

        second.Object.Add(new CircleCollider { Radius = 1, IsTrigger = true });
        new SceneObject("c").Add<Body>().Object.Add(new CircleCollider { Radius = 1 });
        second.StartRoutine(Count("routine", null, 2));
        Tween.Value(0, 1, _ => s_story.Add("tween")).In(1);
        MainThread.Post(() => s_story.Add("posted"));
        Async.NextFrame().ContinueWith(_ => s_story.Add("awaited"), TaskContinuationOptions.ExecuteSynchronously);
        first.Object.MoveToLast();
        Story();
        HeadlessHost.Frames(1, Time.Step);
        Assert.Equal("posted, awaited, a step, b step, contact, a update, b update, routine1, tween, a late, b late", Story());
    }

    [Fact]
    public void What_goes_wrong_reaches_the_log_and_stops_nobody_else()
    {
        static async Task Fail()
        {
            await Async.NextFrame();
            throw new InvalidOperationException("flow");
        }
        static IEnumerator FailLater()
        {
            yield return null;
            throw new InvalidOperationException("routine");
        }
        var sink = Log.Sink;
        Log.Sink = static (_, _, message) => s_story.Add(message.Split('\n')[0].TrimEnd().Split(' ')[^1]);
        try
        {
            Fail().Forget();
            MainThread.Post(static () => throw new InvalidOperationException("posted"));
            new SceneObject("unlucky").Add<Stumbler>().StartRoutine(FailLater());
            new SceneObject("other").Add<Phases>();
            HeadlessHost.Frames(2, 0);
        }
        finally
        {
            Log.Sink = sink;
        }
        // A repeated error is logged only once per second.
        Assert.Equal("posted, flow, update, other update, routine, other late, other update, other late", Story());
    }

    private sealed class Stumbler : Component
    {
        protected override void OnUpdate() => throw new InvalidOperationException("update");
    }

    private sealed class Runner : Component;

    private static IEnumerator Count(string name, object? wait, int times)
    {
        for (var i = 0; i < times; i++)
        {
            s_story.Add($"{name}{i}");
            yield return wait;
        }
    }

    private static IEnumerator Outer()
    {
        s_story.Add("outer");
        yield return Count("inner", null, 2);
        s_story.Add("after");
    }

    [Fact]
    public void A_routine_runs_at_once_and_dies_with_the_activity_of_its_object()
    {
        var host = new SceneObject("host").Add<Runner>();
        host.StartRoutine(Outer());
        Assert.Equal("outer, inner0", Story());
        HeadlessHost.Frames(2);
        Assert.Equal("inner1, after", Story());

        host.StartRoutine(Count("n", null, 9));
        host.Object.SetActive(false);
        host.Object.SetActive(true);
        HeadlessHost.Frames(3);
        Assert.Equal("n0", Story());

        host.Object.SetActive(false);
        Assert.True(host.StartRoutine(Count("late", null, 1)).Done);
        Assert.Equal("", Story());
    }

    private sealed class Starter : Component
    {
        protected override void OnUpdate()
        {
            s_story.Add("frame");
            if (Time.Frame == 1)
                StartRoutine(Count("step", Wait.Seconds(0), 2));
        }
    }

    [Fact]
    public void A_wait_takes_a_frame_wherever_in_the_frame_it_begins()
    {
        new SceneObject("starter").Add<Starter>();
        HeadlessHost.Frames(3);
        Assert.Equal("frame, step0, frame, step1, frame", Story());
    }

    private static IEnumerator Sleep(Func<object> wait)
    {
        yield return wait();
        s_story.Add("awake");
    }

    [Fact]
    public void At_time_scale_zero_frames_go_on_while_scaled_waits_stand_still()
    {
        var host = new SceneObject("host").Add<Runner>();
        Time.Scale = 0;
        host.StartRoutine(Sleep(() => Wait.Seconds(0.1f)));
        var scaled = Async.Delay(0.1f);
        var real = Async.RealDelay(0.1f);
        HeadlessHost.Run(0.2f);
        Assert.Equal("", Story());
        Assert.False(scaled.IsCompleted);
        Assert.True(real.IsCompleted);

        Time.Scale = 1;
        HeadlessHost.Run(0.2f);
        Assert.Equal("awake", Story());
        Assert.True(scaled.IsCompleted);
    }

    [Fact]
    public void Async_flows_resume_on_the_main_thread_and_end_as_cancelled_a_frame_later()
    {
        using var source = new CancellationTokenSource();
        var cancelled = false;
        async Task Flow()
        {
            s_story.Add("first part");
            await Task.Run(() => Thread.Sleep(1));
            Assert.True(MainThread.IsCurrent);
            try
            {
                await Async.Until(() => false, source.Token);
            }
            catch (OperationCanceledException)
            {
                cancelled = true;
            }
        }
        var flow = Flow();
        Assert.Equal("first part", Story());
        for (var i = 0; i < 50; i++)
        {
            Thread.Sleep(1);
            HeadlessHost.Frames();
        }
        source.Cancel();
        Assert.False(cancelled);
        HeadlessHost.Finish(flow);
        Assert.True(cancelled);
    }

    [Fact]
    public void A_handle_sees_that_a_pooled_object_now_serves_someone_else()
    {
        var runner = new SceneObject("pooled").Add<Runner>();
        Handle<Runner> mine = runner;
        Assert.Same(runner, mine.Get());
        runner.Object.BeginNewUse();
        Assert.Null(mine.Get());
        mine = runner;
        runner.Object.DestroyNow();
        Assert.Null(mine.Get());
        Assert.False(runner.Alive());
    }

    [Fact]
    public void Places_in_the_world_survive_a_mirrored_parent()
    {
        var parent = new SceneObject("parent") { LocalPosition = new(10, 0), LocalScale = new(-2, 2) };
        var child = new SceneObject("child", parent) { LocalPosition = new(1, 1), LocalRotation = 30 };
        Assert.Equal(new Vector2(8, 2), child.Position);
        Assert.Equal(-30, child.Rotation, 3);
        child.SetParent(null);
        Assert.Equal(new Vector2(8, 2), child.Position);
        parent.LocalPosition = default;
        child.SetParent(parent, keepWorld: false);
        child.Position = new(4, 4);
        Assert.Equal(new Vector2(-2, 2), child.LocalPosition);
    }
}
