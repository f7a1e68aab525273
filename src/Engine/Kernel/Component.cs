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
            if (Object is not null)
                Settle();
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
    /// The only place where a component begins or ends to run: it compares what should be with what is. Whoever changes
    /// a switch, an ancestor or a life calls it afterwards; hooks may do so in the middle of it.
    /// </summary>
    internal void Settle()
    {
        if (ShallRun && !_running)
            RunCreate(); // its create hook may switch it off again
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

    /// <summary>The engine's own part of <see cref="OnCreate"/>, just before it, whatever hooks a game's class overrides.</summary>
    internal virtual void Made() { }

    /// <summary>The engine's own part of <see cref="OnEnable"/>: its lists are joined here.</summary>
    internal virtual void Joined() { }

    /// <summary>The engine's own part of <see cref="OnDisable"/>: its lists are left here.</summary>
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
