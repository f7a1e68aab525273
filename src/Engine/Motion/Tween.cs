using System.Numerics;
using System.Runtime.CompilerServices;

namespace Emberwatch.Engine;

/// <summary>
/// Animates a value. Starts automatically in the frame in which it is created, and runs on inactive objects too. Killed
/// automatically when its target is destroyed or reused by a pool. Can be awaited; the await also returns if it was killed.
/// </summary>
/// <example><c>Tween.Scale(panel, 1).From(0.8f).In(0.15f).With(Ease.OutBack).RealTime();</c></example>
public sealed class Tween
{
    public const Ease DefaultEase = Ease.OutQuad;

    private static readonly List<Tween> s_all = [];

    private readonly Action<object, Vector4> _set;
    private readonly Func<object, Vector4>? _get;
    private readonly object _subject;
    private SceneObject? _target;
    private int _use;
    private object? _id;
    private Vector4 _from, _to;
    private bool _hasFrom;
    private float _seconds = 0.3f;
    private float _delay;
    private float _time;
    private int _turns = 1;
    private bool _yoyo;
    private bool _realTime;
    private Ease _ease = DefaultEase;
    private Action? _then;
    private TaskCompletionSource? _ended;

    static Tween() => Loop.On(Phase.Animation, Step);

    private Tween(object subject, Vector4 to, Action<object, Vector4> set, Func<object, Vector4>? get, SceneObject? target)
    {
        (_subject, _to, _set, _get) = (subject, to, set, get);
        if (target is not null)
            On(target);
        s_all.Add(this);
    }

    /// <summary>False once the tween has completed, was killed or has lost its target.</summary>
    public bool Playing { get; private set; } = true;

    // ---- creation

    public static Tween Value(float from, float to, Action<float> set) =>
        new Tween(set, new Vector4(to), static (set, value) => ((Action<float>)set)(value.X), null, null).Begin(new Vector4(from));

    public static Tween Value(Vector2 from, Vector2 to, Action<Vector2> set) =>
        new Tween(set, Wide(to), static (set, value) => ((Action<Vector2>)set)(new Vector2(value.X, value.Y)), null, null).Begin(Wide(from));

    /// <summary>Moves an object to a position relative to its parent.</summary>
    public static Tween Move(SceneObject it, Vector2 to) => new(it, Wide(to),
        static (it, value) => ((SceneObject)it).LocalPosition = new Vector2(value.X, value.Y), static it => Wide(((SceneObject)it).LocalPosition), it);

    public static Tween Scale(SceneObject it, Vector2 to) => new(it, Wide(to),
        static (it, value) => ((SceneObject)it).LocalScale = new Vector2(value.X, value.Y), static it => Wide(((SceneObject)it).LocalScale), it);

    public static Tween Scale(SceneObject it, float to) => Scale(it, new Vector2(to));

    public static Tween Rotate(SceneObject it, float to) => new(it, new Vector4(to),
        static (it, value) => ((SceneObject)it).LocalRotation = value.X, static it => new Vector4(((SceneObject)it).LocalRotation), it);

    // ---- settings

    public Tween In(float seconds)
    {
        _seconds = seconds;
        return this;
    }

    public Tween With(Ease ease)
    {
        _ease = ease;
        return this;
    }

    /// <summary>Starts at this value instead of the current one, and applies it immediately.</summary>
    public Tween From(float from) => Begin(new Vector4(from));

    /// <inheritdoc cref="From(float)"/>
    public Tween From(Vector2 from) => Begin(Wide(from));

    public Tween After(float seconds)
    {
        _delay = seconds;
        return this;
    }

    /// <summary>Ignores <see cref="Time.Scale"/>: continues while the game is paused.</summary>
    public Tween RealTime()
    {
        _realTime = true;
        return this;
    }

    /// <param name="turns">Number of times to play; 0 repeats forever.</param>
    /// <param name="yoyo">Plays every second loop backwards.</param>
    public Tween Repeat(int turns = 0, bool yoyo = false)
    {
        (_turns, _yoyo) = (turns, yoyo);
        return this;
    }

    /// <summary>Binds the tween to an object: ends with it, and can be stopped by <see cref="Kill(SceneObject)"/>.</summary>
    public Tween On(SceneObject target)
    {
        (_target, _use) = (target, target.UseNumber);
        return this;
    }

    public Tween Named(object id)
    {
        _id = id;
        return this;
    }

    /// <summary>Adds a callback for when the tween completes. It isn't called if the tween is killed.</summary>
    public Tween Then(Action action)
    {
        _then += action;
        return this;
    }

    // ---- stopping and waiting

    /// <summary>Stops the tween and leaves the value as it is.</summary>
    public void Kill() => End();

    /// <summary>Jumps to the end value and completes the tween.</summary>
    public void Complete()
    {
        if (!Playing)
            return;
        if (TargetAlive)
            Apply(_turns <= 0 || !_yoyo || _turns % 2 == 1 ? 1 : 0);
        Arrive();
    }

    public static void Kill(SceneObject target)
    {
        for (var i = 0; i < s_all.Count; i++)
            if (s_all[i]._target == target)
                s_all[i].End();
    }

    public static void Kill(object id)
    {
        for (var i = 0; i < s_all.Count; i++)
            if (Equals(s_all[i]._id, id))
                s_all[i].End();
    }

    public static void Complete(SceneObject target)
    {
        for (var i = 0; i < s_all.Count; i++)
            if (s_all[i]._target == target)
                s_all[i].Complete();
    }

    public TaskAwaiter GetAwaiter() => AsTask().GetAwaiter();

    public Task AsTask()
    {
        if (!Playing)
            return Task.CompletedTask;
        _ended ??= new TaskCompletionSource();
        return _ended.Task;
    }

    internal static void Clear() => s_all.Clear();

    // ---- update

    private bool TargetAlive => _target is null || (!_target.IsDestroyed && _target.UseNumber == _use);

    private static Vector4 Wide(Vector2 it) => new(it.X, it.Y, 0, 0);

    private Tween Begin(Vector4 from)
    {
        (_from, _hasFrom) = (from, true);
        _set(_subject, from);
        return this;
    }

    private static void Step()
    {
        var count = s_all.Count; // tweens that a callback adds start in the next frame
        for (var i = 0; i < count; i++)
            if (s_all[i].Playing && !Guard.Run(s_all[i], static it => it.Advance()))
                s_all[i].End();
        s_all.RemoveAll(static it => !it.Playing);
    }

    private void Advance()
    {
        if (!TargetAlive)
        {
            End();
            return;
        }
        _time += _realTime ? Time.RealDelta : Time.Delta;
        if (_time < _delay)
            return;
        if (!_hasFrom)
            (_from, _hasFrom) = (_get!(_subject), true);
        var turns = _seconds <= 0 ? float.PositiveInfinity : (_time - _delay) / _seconds;
        if (_turns > 0 && turns >= _turns)
        {
            Complete();
            return;
        }
        if (float.IsInfinity(turns))
            turns = 1;
        var part = turns - MathF.Floor(turns);
        Apply(_yoyo && (int)turns % 2 == 1 ? 1 - part : part);
    }

    private void Apply(float time)
    {
        if (!_hasFrom)
            (_from, _hasFrom) = (_get!(_subject), true);
        _set(_subject, time >= 1 ? _to : _from + (_to - _from) * _ease.At(time));
    }

    private void Arrive()
    {
        Playing = false;
        try
        {
            _then?.Invoke();
        }
        finally
        {
            _ended?.TrySetResult();
        }
    }

    private void End()
    {
        if (!Playing)
            return;
        Playing = false;
        _ended?.TrySetResult();
    }
}
