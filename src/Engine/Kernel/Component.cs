using System.Collections;
using System.Reflection;

namespace Emberwatch.Engine;

/// <summary>
/// Base class of everything that can be added to a <see cref="SceneObject"/>. Override only the hooks you need: per-frame
/// hooks that aren't overridden cost nothing.
/// Order: <see cref="OnCreate"/> once, at the first activation; <see cref="OnEnable"/> at every activation;
/// <see cref="OnStart"/> before the first frame; then the per-frame hooks.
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

    /// <summary>A disabled component gets no per-frame hooks. Its routines and collision callbacks continue.</summary>
    public bool Enabled
    {
        get => _enabled;
        set
        {
            if (_enabled == value)
                return;
            _enabled = value;
            if (Object is not null)
                Settle();
        }
    }

    /// <summary>Whether the component is enabled and its object active. Set just before the enable hook runs.</summary>
    public bool Running => _running;

    protected virtual void OnCreate() { }
    protected virtual void OnEnable() { }
    protected virtual void OnStart() { }

    /// <summary>Called in each physics step (<see cref="Time.Step"/> scaled seconds), before bodies move.</summary>
    protected virtual void OnPhysicsStep() { }
    protected virtual void OnUpdate() { }

    /// <summary>Called after all OnUpdate hooks, routines, tweens and animations of the frame.</summary>
    protected virtual void OnLateUpdate() { }
    protected virtual void OnDisable() { }
    protected virtual void OnDestroy() { }

    /// <summary>Called when direct children were added, removed or reordered, also on inactive objects.</summary>
    protected virtual void OnChildrenChanged() { }

    /// <summary>Called after the object was moved to another parent, also on inactive objects.</summary>
    protected virtual void OnParentChanged(bool keptWorld) { }

    /// <summary>
    /// Starts a coroutine. It runs immediately up to its first wait, then continues once a frame.
    /// Deactivating or destroying the object stops it for good.
    /// </summary>
    public Routine StartRoutine(IEnumerator steps) => Routines.Start(this, steps);

    public void StopRoutine(Routine? routine) => routine?.Stop();

    public void StopAllRoutines()
    {
        for (var at = FirstRoutine; at is not null; at = at.NextOfHost)
            at.Stop();
        FirstRoutine = null;
    }

    /// <summary>Destroys only this component, not its object.</summary>
    public void DestroyNow()
    {
        if (IsDestroyed)
            return;
        Enabled = false;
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
        if (_created || IsDestroyed || !Object.Active)
            return;
        _created = true;
        Loop.Register(this, Hooks.Of(GetType()));
        Guard.Run(this, static self => self.Made());
        Guard.Run(this, static self => self.OnCreate());
    }

    /// <summary>
    /// Runs the enable or disable hooks so that <see cref="Running"/> matches <see cref="ShallRun"/>. Must be called whenever
    /// <see cref="ShallRun"/> may have changed. Reentrant, because the hooks can change it again.
    /// </summary>
    internal void Settle()
    {
        if (ShallRun && !_running)
            RunCreate(); // the create hook may disable the component
        if (ShallRun != _running)
        {
            _running = !_running;
            if (_running && !Started)
                Loop.StartLater(this);
            Guard.Run(this, _running ? static self => self.Joined() : static self => self.Left());
            Guard.Run(this, _running ? static self => self.OnEnable() : static self => self.OnDisable());
        }
        if (!Object.Active)
            StopAllRoutines();
    }

    private bool ShallRun => _enabled && !IsDestroyed && Object.Active;

    internal void RunDestroy()
    {
        if (IsDestroyed)
            return;
        IsDestroyed = true;
        Settle();
        StopAllRoutines();
        if (!_created)
            return;
        Loop.NoteDead();
        Guard.Run(this, static self => self.OnDestroy());
    }

    /// <summary>The engine's own create hook, called just before <see cref="OnCreate"/>. Game classes can't override it.</summary>
    internal virtual void Made() { }

    /// <summary>The engine's own enable hook. It registers components with engine services such as rendering and physics.</summary>
    internal virtual void Joined() { }

    /// <summary>The engine's own disable hook, the counterpart of <see cref="Joined"/>.</summary>
    internal virtual void Left() { }

    internal void RunStart()
    {
        Started = true;
        Guard.Run(this, static self => self.OnStart());
    }

    internal void RunUpdate()
    {
        if (_running && Started)
            OnUpdate();
    }

    internal void RunLateUpdate()
    {
        if (_running && Started)
            OnLateUpdate();
    }

    internal void RunPhysicsStep()
    {
        if (_running && Started)
            OnPhysicsStep();
    }

    internal void RunChildrenChanged() => Guard.Run(this, static self => self.OnChildrenChanged());

    internal void RunParentChanged(bool keptWorld) => Guard.Run(this, keptWorld, static (self, keptWorld) => self.OnParentChanged(keptWorld));

    /// <summary>The per-frame hooks that a component class overrides.</summary>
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
