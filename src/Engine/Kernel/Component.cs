using System.Collections;
using System.Reflection;

namespace Emberwatch.Engine;

/// <summary>
/// One ability of an object. Override only the hooks you need: the frame visits nobody else.
/// Order: <see cref="OnCreate"/> once, at the first activation; <see cref="OnEnable"/> at each;
/// <see cref="OnStart"/> before the first frame; then the hooks of every frame.
/// </summary>
public abstract class Component
{
    private bool _enabled = true;
    private bool _created;
    private bool _running;
    internal bool Started;
    internal Routine? FirstRoutine;

    public SceneObject Object { get; private set; } = null!;

    public bool IsDestroyed { get; private set; }

    /// <summary>This component's own switch. Off, it gets no frame hooks; its routines and contacts go on.</summary>
    public bool Enabled
    {
        get => _enabled;
        set
        {
            if (_enabled == value)
                return;
            _enabled = value;
            if (value)
                RunEnable();
            else
                RunDisable(deactivated: false);
        }
    }

    /// <summary>Switched on, on an active object, with its enable hook behind it.</summary>
    public bool Running => _running;

    protected virtual void OnCreate() { }
    protected virtual void OnEnable() { }
    protected virtual void OnStart() { }

    /// <summary>Each physics step of <see cref="Time.Step"/> scaled seconds, before bodies move.</summary>
    protected virtual void OnPhysicsStep() { }
    protected virtual void OnUpdate() { }

    /// <summary>After every OnUpdate, routine, tween and animation of the frame.</summary>
    protected virtual void OnLateUpdate() { }
    protected virtual void OnDisable() { }
    protected virtual void OnDestroy() { }

    /// <summary>Direct children came, went or changed their order. Called on inactive objects too.</summary>
    protected virtual void OnChildrenChanged() { }

    /// <summary>The object hangs elsewhere. Called on inactive objects too.</summary>
    protected virtual void OnParentChanged(bool keptWorld) { }

    /// <summary>
    /// Runs a routine on this component: at once up to its first wait, then once a frame.
    /// It ends when the object is deactivated or destroyed, and does not come back.
    /// </summary>
    public Routine StartRoutine(IEnumerator steps) => Routines.Start(this, steps);

    public void StopRoutine(Routine? routine) => routine?.Stop();

    public void StopAllRoutines()
    {
        for (var at = FirstRoutine; at is not null; at = at.NextOfHost)
            at.Stop();
        FirstRoutine = null;
    }

    /// <summary>Removes only this component, not its object.</summary>
    public void DestroyNow()
    {
        if (IsDestroyed)
            return;
        RunDisable(deactivated: true);
        Object.Detach(this);
        RunDestroy();
    }

    internal void Attach(SceneObject to)
    {
        if (Object is not null)
            throw new InvalidOperationException($"{GetType().Name} sits on '{Object.Name}' already.");
        Object = to;
    }

    internal void RunCreate()
    {
        if (_created || IsDestroyed)
            return;
        _created = true;
        Loop.Register(this, Hooks.Of(GetType()));
        Guard(static self => self.OnCreate());
    }

    internal void RunEnable()
    {
        if (_running || !_enabled || IsDestroyed || !Object.Active)
            return;
        if (!_created)
            RunCreate(); // a hook that ran a moment ago brought this object to life
        if (_running || !_enabled || !Object.Active)
            return;
        _running = true;
        Joined();
        if (!Started)
            Loop.StartLater(this);
        Guard(static self => self.OnEnable());
    }

    internal void RunDisable(bool deactivated)
    {
        if (_running)
        {
            _running = false;
            Left();
            Guard(static self => self.OnDisable());
        }
        if (deactivated && !Object.Active)
            StopAllRoutines();
    }

    internal void RunDestroy()
    {
        if (IsDestroyed)
            return;
        IsDestroyed = true;
        _running = false;
        StopAllRoutines();
        if (!_created)
            return;
        Loop.NoteDead();
        Guard(static self => self.OnDestroy());
    }

    /// <summary>For the engine's own lists, whatever hooks a class overrides: just before OnEnable and OnDisable.</summary>
    internal virtual void Joined() { }

    /// <inheritdoc cref="Joined"/>
    internal virtual void Left() { }

    internal void RunStart()
    {
        Started = true;
        Guard(static self => self.OnStart());
    }

    internal void RunUpdate() => OnUpdate();

    internal void RunLateUpdate() => OnLateUpdate();

    internal void RunPhysicsStep() => OnPhysicsStep();

    internal void RunChildrenChanged() => OnChildrenChanged();

    internal void RunParentChanged(bool keptWorld) => OnParentChanged(keptWorld);

    /// <summary>A hook that fails is one component's bad day, not the game's end.</summary>
    private void Guard(Action<Component> hook)
    {
        try
        {
            hook(this);
        }
        catch (Exception error)
        {
            Log.Error(GetType().Name, error);
        }
    }

    /// <summary>Which frame hooks a class overrides, found once a class.</summary>
    [Flags]
    internal enum FrameHooks { None = 0, Physics = 1, Update = 2, Late = 4 }

    internal static class Hooks
    {
        private static readonly Dictionary<Type, FrameHooks> s_known = [];

        public static FrameHooks Of(Type type)
        {
            if (s_known.TryGetValue(type, out var hooks))
                return hooks;
            hooks = (Overrides(type, nameof(OnPhysicsStep)) ? FrameHooks.Physics : 0)
                | (Overrides(type, nameof(OnUpdate)) ? FrameHooks.Update : 0)
                | (Overrides(type, nameof(OnLateUpdate)) ? FrameHooks.Late : 0);
            return s_known[type] = hooks;
        }

        private static bool Overrides(Type type, string hook) =>
            type.GetMethod(hook, BindingFlags.Instance | BindingFlags.NonPublic, Type.EmptyTypes)!.DeclaringType != typeof(Component);
    }
}
