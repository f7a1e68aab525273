namespace Emberwatch.Engine;

/// <summary>
/// The phases of a frame, in which callbacks run. <see cref="Physics"/> has a fixed time step: it runs several times in
/// some frames and not at all in others. <see cref="AfterPhysics"/> runs once per frame, after the last step.
/// </summary>
public enum FramePhase { Input, Physics, AfterPhysics, Animation, Layout, End }

/// <summary>
/// The game loop. Order of a frame: input, posted continuations and async waits, physics steps with their contacts,
/// OnUpdate, coroutines, tweens and animators, OnLateUpdate, layout, removal of destroyed objects. The host draws afterwards.
/// </summary>
public static class GameLoop
{
    // In seconds. Limits how far the game advances in a frame: after a hitch, it slows down briefly instead of jumping ahead.
    private const float MaxFrameTime = 0.1f;

    private static readonly List<Component> s_physicsComponents = [], s_updateComponents = [], s_lateUpdateComponents = [];
    private static readonly List<Component> s_componentsToStart = [];
    private static readonly List<Component> s_startingComponents = [];
    private static readonly List<SceneObject> s_objectsToDestroy = [];
    private static readonly List<Action>[] s_callbacks = [[], [], [], [], [], []];
    private static float s_timeSinceStep;

    /// <summary>Progress from the last physics step to the next (0 to 1), used to interpolate positions of bodies.</summary>
    public static float StepFraction => s_timeSinceStep / Time.PhysicsStep;

    /// <summary>
    /// Registers a callback for the lifetime of the process. Within a phase, callbacks run in the order of registration.
    /// Thread-safe: a class registers its callback when it is first used, which may be on another thread while frames are running.
    /// </summary>
    public static void AddCallback(FramePhase phase, Action action)
    {
        lock (s_callbacks)
            s_callbacks[(int)phase] = [.. s_callbacks[(int)phase], action];
    }

    public static void RunFrame(float realSeconds)
    {
        Time.Advance(Math.Clamp(realSeconds, 0, MaxFrameTime));
        RunCallbacks(FramePhase.Input);
        MainThread.RunPostedCalls();
        Async.Poll();
        StepPhysics();
        RunCallbacks(FramePhase.AfterPhysics);
        StartNewComponents();
        ExceptionGuard.ForEach(s_updateComponents, static it => it.RunUpdate());
        Coroutines.ResumeAll();
        RunCallbacks(FramePhase.Animation);
        ExceptionGuard.ForEach(s_lateUpdateComponents, static it => it.RunLateUpdate());
        RunCallbacks(FramePhase.Layout);
        DestroyScheduledObjects();
        RunCallbacks(FramePhase.End);
    }

    private static void StepPhysics()
    {
        s_timeSinceStep += Time.Delta;
        while (s_timeSinceStep >= Time.PhysicsStep)
        {
            s_timeSinceStep -= Time.PhysicsStep;
            StartNewComponents();
            ExceptionGuard.ForEach(s_physicsComponents, static it => it.RunPhysicsStep());
            RunCallbacks(FramePhase.Physics);
        }
    }

    private static void StartNewComponents()
    {
        if (s_componentsToStart.Count == 0)
            return;
        s_startingComponents.AddRange(s_componentsToStart);
        s_componentsToStart.Clear();
        foreach (var component in s_startingComponents)
            if (component.IsRunning && !component.HasStarted)
                component.RunStart();
        s_startingComponents.Clear();
    }

    private static void RunCallbacks(FramePhase phase) => ExceptionGuard.ForEach(s_callbacks[(int)phase], static callback => callback());

    private static void DestroyScheduledObjects()
    {
        for (var i = 0; i < s_objectsToDestroy.Count; i++)
            s_objectsToDestroy[i].DestroyNow();
        s_objectsToDestroy.Clear();
        if (!s_hasDestroyedComponents)
            return;
        s_hasDestroyedComponents = false;
        s_physicsComponents.RemoveAll(static it => it.IsDestroyed);
        s_updateComponents.RemoveAll(static it => it.IsDestroyed);
        s_lateUpdateComponents.RemoveAll(static it => it.IsDestroyed);
    }

    private static bool s_hasDestroyedComponents;

    internal static void NotifyComponentDestroyed() => s_hasDestroyedComponents = true;

    internal static void Register(Component component, Component.FrameHooks hooks)
    {
        if (hooks.HasFlag(Component.FrameHooks.PhysicsStep))
            s_physicsComponents.Add(component);
        if (hooks.HasFlag(Component.FrameHooks.Update))
            s_updateComponents.Add(component);
        if (hooks.HasFlag(Component.FrameHooks.LateUpdate))
            s_lateUpdateComponents.Add(component);
    }

    internal static void ScheduleStart(Component component) => s_componentsToStart.Add(component);

    internal static void ScheduleDestroy(SceneObject sceneObject) => s_objectsToDestroy.Add(sceneObject);

    /// <summary>Destroys all scene objects and resets the clocks to 0. Registered callbacks remain.</summary>
    public static void Reset()
    {
        Scenes.Clear();
        s_physicsComponents.Clear();
        s_updateComponents.Clear();
        s_lateUpdateComponents.Clear();
        s_componentsToStart.Clear();
        s_objectsToDestroy.Clear();
        s_timeSinceStep = 0;
        Coroutines.Clear();
        Async.Clear();
        Tween.Clear();
        MainThread.UseCurrentThread();
        Time.Reset();
        Pointer.Reset();
        ExceptionGuard.Clear();
    }
}
