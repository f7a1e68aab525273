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
    private bool _isEnabled = true;
    private bool _wasOnCreateCalled;
    private bool _isRunning;
    internal bool HasStarted;
    internal Coroutine? FirstCoroutine;

    public SceneObject Object { get; private set; } = null!;

    public bool IsDestroyed { get; private set; }

    /// <summary>A disabled component gets no per-frame hooks. Its coroutines and collision callbacks continue.</summary>
    public bool Enabled
    {
        get => _isEnabled;
        set
        {
            if (_isEnabled == value)
                return;
            _isEnabled = value;
            if (Object is not null)
                UpdateRunningState();
        }
    }

    /// <summary>Whether the component is enabled and its object active. Set just before the enable hook runs.</summary>
    public bool IsRunning => _isRunning;

    protected virtual void OnCreate() { }
    protected virtual void OnEnable() { }
    protected virtual void OnStart() { }

    /// <summary>Called in each physics step (<see cref="Time.PhysicsStep"/> scaled seconds), before bodies move.</summary>
    protected virtual void OnPhysicsStep() { }
    protected virtual void OnUpdate() { }

    /// <summary>Called after all OnUpdate hooks, coroutines, tweens and animations of the frame.</summary>
    protected virtual void OnLateUpdate() { }
    protected virtual void OnDisable() { }
    protected virtual void OnDestroy() { }

    /// <summary>Called when direct children were added, removed or reordered, also on inactive objects.</summary>
    protected virtual void OnChildrenChanged() { }

    /// <summary>Called after the object was moved to another parent, also on inactive objects.</summary>
    protected virtual void OnParentChanged(bool keptWorldTransform) { }

    /// <summary>
    /// Starts a coroutine. It runs immediately up to its first wait, then continues once a frame.
    /// Deactivating or destroying the object stops it for good.
    /// </summary>
    public Coroutine StartCoroutine(IEnumerator steps) => Coroutines.Start(this, steps);

    public void StopCoroutine(Coroutine? coroutine) => coroutine?.Stop();

    public void StopAllCoroutines()
    {
        for (var coroutine = FirstCoroutine; coroutine is not null; coroutine = coroutine.NextInHost)
            coroutine.Stop();
        FirstCoroutine = null;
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
            throw new InvalidOperationException($"{GetType().Name} is already attached to '{Object.Name}'.");
        Object = to;
    }

    internal void RunCreate()
    {
        if (_wasOnCreateCalled || IsDestroyed || !Object.Active)
            return;
        _wasOnCreateCalled = true;
        GameLoop.Register(this, Hooks.GetOverridden(GetType()));
        ExceptionGuard.Run(this, static self => self.OnCreateInternal());
        ExceptionGuard.Run(this, static self => self.OnCreate());
    }

    /// <summary>
    /// Runs the enable or disable hooks if <see cref="ShouldRun"/> has changed. Must be called whenever it may have changed.
    /// Reentrant, because the hooks can change it again.
    /// </summary>
    internal void UpdateRunningState()
    {
        if (ShouldRun && !_isRunning)
            RunCreate();
        if (ShouldRun != _isRunning) // check again: the create hook may have disabled the component
        {
            _isRunning = !_isRunning;
            if (_isRunning && !HasStarted)
                GameLoop.ScheduleStart(this);
            ExceptionGuard.Run(this, _isRunning ? static self => self.OnEnableInternal() : static self => self.OnDisableInternal());
            ExceptionGuard.Run(this, _isRunning ? static self => self.OnEnable() : static self => self.OnDisable());
        }
        if (!Object.Active)
            StopAllCoroutines();
    }

    private bool ShouldRun => _isEnabled && !IsDestroyed && Object.Active;

    internal void RunDestroy()
    {
        if (IsDestroyed)
            return;
        IsDestroyed = true;
        UpdateRunningState();
        StopAllCoroutines();
        if (!_wasOnCreateCalled)
            return;
        GameLoop.NotifyComponentDestroyed();
        ExceptionGuard.Run(this, static self => self.OnDestroy());
    }

    /// <summary>
    /// Create hook for engine classes, called just before <see cref="OnCreate"/>. Game classes can't override it.
    /// </summary>
    internal virtual void OnCreateInternal() { }

    /// <summary>The engine's own enable hook. It registers components with engine services such as rendering and physics.</summary>
    internal virtual void OnEnableInternal() { }

    /// <summary>The engine's own disable hook, the counterpart of <see cref="OnEnableInternal"/>.</summary>
    internal virtual void OnDisableInternal() { }

    internal void RunStart()
    {
        HasStarted = true;
        ExceptionGuard.Run(this, static self => self.OnStart());
    }

    internal void RunUpdate()
    {
        if (_isRunning && HasStarted)
            OnUpdate();
    }

    internal void RunLateUpdate()
    {
        if (_isRunning && HasStarted)
            OnLateUpdate();
    }

    internal void RunPhysicsStep()
    {
        if (_isRunning && HasStarted)
            OnPhysicsStep();
    }

    internal void RunChildrenChanged() => ExceptionGuard.Run(this, static self => self.OnChildrenChanged());

    internal void RunParentChanged(bool keptWorldTransform) => ExceptionGuard.Run(this, keptWorldTransform, static (self, keptWorldTransform) => self.OnParentChanged(keptWorldTransform));

    /// <summary>The per-frame hooks that a component class overrides.</summary>
    [Flags]
    internal enum FrameHooks { None = 0, PhysicsStep = 1, Update = 2, LateUpdate = 4 }

    internal static class Hooks
    {
        private static readonly Dictionary<Type, FrameHooks> s_hooksByType = [];

        public static FrameHooks GetOverridden(Type type)
        {
            if (s_hooksByType.TryGetValue(type, out var hooks))
                return hooks;
            hooks = (IsOverridden(type, nameof(OnPhysicsStep)) ? FrameHooks.PhysicsStep : 0)
                | (IsOverridden(type, nameof(OnUpdate)) ? FrameHooks.Update : 0)
                | (IsOverridden(type, nameof(OnLateUpdate)) ? FrameHooks.LateUpdate : 0);
            return s_hooksByType[type] = hooks;
        }

        private static bool IsOverridden(Type type, string hook) =>
            type.GetMethod(hook, BindingFlags.Instance | BindingFlags.NonPublic, Type.EmptyTypes)!.DeclaringType != typeof(Component);
    }
}
