namespace Emberwatch.Engine;

/// <summary>
/// The points of a frame at which engine services run. <see cref="Physics"/> runs in every physics step, so any number of
/// times per frame; <see cref="Stepped"/> runs once, after the last step.
/// </summary>
public enum Phase { Input, Physics, Stepped, Animation, Layout, End }

/// <summary>
/// The game loop. Order of a frame: input, posted continuations and async waits, physics steps with their contacts,
/// OnUpdate, routines, tweens and animators, OnLateUpdate, layout, removal of destroyed objects. The host draws afterwards.
/// </summary>
public static class Loop
{
    // Seconds. After a hitch, the game slows down for a moment instead of jumping ahead.
    private const float LongestFrame = 0.1f;

    private static readonly List<Component> s_physics = [], s_update = [], s_late = [];
    private static readonly List<Component> s_toStart = [];
    private static readonly List<Component> s_starting = [];
    private static readonly List<SceneObject> s_toDestroy = [];
    private static readonly List<Action>[] s_services = [[], [], [], [], [], []];
    private static float s_stepTime;

    /// <summary>Progress from the last physics step to the next (0 to 1), used to interpolate positions of bodies.</summary>
    public static float StepFraction => s_stepTime / Time.Step;

    /// <summary>
    /// Registers an engine service for the lifetime of the process. Within a phase, services run in the order of registration.
    /// Thread-safe: a service registers when it is first used, which may be on another thread while frames are running.
    /// </summary>
    public static void On(Phase phase, Action turn)
    {
        lock (s_services)
            s_services[(int)phase] = [.. s_services[(int)phase], turn];
    }

    public static void Frame(float realSeconds)
    {
        Time.Advance(Math.Clamp(realSeconds, 0, LongestFrame));
        Run(Phase.Input);
        MainThread.Pump();
        Async.Poll();
        StepPhysics();
        Run(Phase.Stepped);
        StartNew();
        Guard.Each(s_update, static it => it.RunUpdate());
        Routines.ResumeAll();
        Run(Phase.Animation);
        Guard.Each(s_late, static it => it.RunLateUpdate());
        Run(Phase.Layout);
        RemoveDead();
        Run(Phase.End);
    }

    private static void StepPhysics()
    {
        s_stepTime += Time.Delta;
        while (s_stepTime >= Time.Step)
        {
            s_stepTime -= Time.Step;
            StartNew();
            Guard.Each(s_physics, static it => it.RunPhysicsStep());
            Run(Phase.Physics);
        }
    }

    private static void StartNew()
    {
        if (s_toStart.Count == 0)
            return;
        s_starting.AddRange(s_toStart);
        s_toStart.Clear();
        foreach (var component in s_starting)
            if (component.Running && !component.Started)
                component.RunStart();
        s_starting.Clear();
    }

    private static void Run(Phase phase) => Guard.Each(s_services[(int)phase], static turn => turn());

    private static void RemoveDead()
    {
        for (var i = 0; i < s_toDestroy.Count; i++)
            s_toDestroy[i].DestroyNow();
        s_toDestroy.Clear();
        if (!s_anyDead)
            return;
        s_anyDead = false;
        s_physics.RemoveAll(static it => it.IsDestroyed);
        s_update.RemoveAll(static it => it.IsDestroyed);
        s_late.RemoveAll(static it => it.IsDestroyed);
    }

    private static bool s_anyDead;

    internal static void NoteDead() => s_anyDead = true;

    internal static void Register(Component component, Component.FrameHooks hooks)
    {
        if (hooks.HasFlag(Component.FrameHooks.Physics))
            s_physics.Add(component);
        if (hooks.HasFlag(Component.FrameHooks.Update))
            s_update.Add(component);
        if (hooks.HasFlag(Component.FrameHooks.Late))
            s_late.Add(component);
    }

    internal static void StartLater(Component component) => s_toStart.Add(component);

    internal static void DestroyLater(SceneObject it) => s_toDestroy.Add(it);

    /// <summary>Destroys all scene objects and resets the clocks to 0. Registered services remain.</summary>
    public static void Reset()
    {
        Scenes.Clear();
        s_physics.Clear();
        s_update.Clear();
        s_late.Clear();
        s_toStart.Clear();
        s_toDestroy.Clear();
        s_stepTime = 0;
        Routines.Clear();
        Async.Clear();
        Tween.Clear();
        MainThread.Claim();
        Time.Reset();
        Pointer.Forget();
        Guard.Clear();
    }
}
