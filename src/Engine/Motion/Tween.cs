using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Animates a value. Starts automatically in the frame in which it is created, even if its target is inactive. If the target is
/// destroyed or reused by a pool, the tween is killed, and code that awaits <see cref="AsTask"/> continues.
/// </summary>
/// <example><c>Tween.Scale(panel, 1).From(0.8f).WithDuration(0.15f).WithEase(Ease.OutBack).IgnoreTimeScale();</c></example>
public sealed class Tween
{
    public const Ease DefaultEase = Ease.OutQuad;

    private static readonly List<Tween> s_tweens = [];

    private readonly Action<object, Vector4> _setValue;
    private readonly Func<object, Vector4>? _getValue;
    private readonly object _subject; // the object passed to _setValue and _getValue
    private SceneObject? _target;
    private int _targetGeneration;
    private object? _id;
    private Vector4 _startValue, _endValue;
    private bool _hasStartValue;
    private float _duration = 0.3f;
    private float _delay;
    private float _elapsed;
    private int _loopCount = 1;
    private bool _isYoyo;
    private bool _ignoresTimeScale;
    private Ease _ease = DefaultEase;
    private Action? _onComplete;
    private TaskCompletionSource? _completion;

    static Tween() => GameLoop.AddCallback(FramePhase.Animation, AdvanceAll);

    private Tween(object subject, Vector4 to, Action<object, Vector4> set, Func<object, Vector4>? get, SceneObject? target)
    {
        (_subject, _endValue, _setValue, _getValue) = (subject, to, set, get);
        if (target is not null)
            BindTo(target);
        s_tweens.Add(this);
    }

    /// <summary>False once the tween has completed, was killed or has lost its target.</summary>
    public bool IsPlaying { get; private set; } = true;

    // ---- creation

    public static Tween Value(float from, float to, Action<float> set) =>
        new Tween(set, new Vector4(to), static (set, value) => ((Action<float>)set)(value.X), null, null).StartFrom(new Vector4(from));

    public static Tween Value(Vector2 from, Vector2 to, Action<Vector2> set) =>
        new Tween(set, ToVector4(to), static (set, value) => ((Action<Vector2>)set)(new Vector2(value.X, value.Y)), null, null).StartFrom(ToVector4(from));

    /// <summary>Moves an object to a position relative to its parent.</summary>
    public static Tween Move(SceneObject target, Vector2 to) => new(target, ToVector4(to),
        static (it, value) => ((SceneObject)it).LocalPosition = new Vector2(value.X, value.Y), static it => ToVector4(((SceneObject)it).LocalPosition), target);

    public static Tween Scale(SceneObject target, Vector2 to) => new(target, ToVector4(to),
        static (target, value) => ((SceneObject)target).LocalScale = new Vector2(value.X, value.Y), static it => ToVector4(((SceneObject)it).LocalScale), target);

    public static Tween Scale(SceneObject target, float to) => Scale(target, new Vector2(to));

    public static Tween Rotate(SceneObject target, float to) => new(target, new Vector4(to),
        static (it, value) => ((SceneObject)it).LocalRotation = value.X, static it => new Vector4(((SceneObject)it).LocalRotation), target);

    // ---- fluent options

    public Tween WithDuration(float seconds)
    {
        _duration = seconds;
        return this;
    }

    public Tween WithEase(Ease ease)
    {
        _ease = ease;
        return this;
    }

    /// <summary>Starts at this value instead of the current one, and applies it immediately.</summary>
    public Tween From(float from) => StartFrom(new Vector4(from));

    /// <inheritdoc cref="From(float)"/>
    public Tween From(Vector2 from) => StartFrom(ToVector4(from));

    public Tween WithDelay(float seconds)
    {
        _delay = seconds;
        return this;
    }

    /// <summary>Ignores <see cref="Time.Scale"/>: continues while the game is paused.</summary>
    public Tween IgnoreTimeScale()
    {
        _ignoresTimeScale = true;
        return this;
    }

    /// <param name="loops">Number of times to play; 0 repeats forever.</param>
    /// <param name="yoyo">Ping-pong: plays every other loop backwards.</param>
    public Tween Repeat(int loops = 0, bool yoyo = false)
    {
        (_loopCount, _isYoyo) = (loops, yoyo);
        return this;
    }

    /// <summary>Binds the tween to an object: killed when the object is destroyed, or by <see cref="Kill(SceneObject)"/>.</summary>
    public Tween BindTo(SceneObject target)
    {
        (_target, _targetGeneration) = (target, target.Generation);
        return this;
    }

    public Tween WithId(object id)
    {
        _id = id;
        return this;
    }

    /// <summary>Adds a callback for when the tween completes. It isn't called if the tween is killed.</summary>
    public Tween OnComplete(Action action)
    {
        _onComplete += action;
        return this;
    }

    // ---- stopping and waiting

    /// <summary>Stops the tween and leaves the value as it is.</summary>
    public void Kill()
    {
        if (!IsPlaying)
            return;
        IsPlaying = false;
        _completion?.TrySetResult();
    }

    /// <summary>Jumps to the end value and completes the tween.</summary>
    public void Complete()
    {
        if (!IsPlaying)
            return;
        if (IsTargetAlive)
            Apply(_loopCount <= 0 || !_isYoyo || _loopCount % 2 == 1 ? 1 : 0);
        Finish();
    }

    public static void Kill(SceneObject target)
    {
        for (var i = 0; i < s_tweens.Count; i++)
            if (s_tweens[i]._target == target)
                s_tweens[i].Kill();
    }

    public static void Kill(object id)
    {
        for (var i = 0; i < s_tweens.Count; i++)
            if (Equals(s_tweens[i]._id, id))
                s_tweens[i].Kill();
    }

    public static void Complete(SceneObject target)
    {
        for (var i = 0; i < s_tweens.Count; i++)
            if (s_tweens[i]._target == target)
                s_tweens[i].Complete();
    }

    public Task AsTask()
    {
        if (!IsPlaying)
            return Task.CompletedTask;
        _completion ??= new TaskCompletionSource();
        return _completion.Task;
    }

    internal static void Clear() => s_tweens.Clear();

    // ---- per-frame update

    private bool IsTargetAlive => _target is null || (!_target.IsDestroyed && _target.Generation == _targetGeneration);

    private static Vector4 ToVector4(Vector2 vector) => new(vector.X, vector.Y, 0, 0);

    private Tween StartFrom(Vector4 from)
    {
        (_startValue, _hasStartValue) = (from, true);
        _setValue(_subject, from);
        return this;
    }

    private static void AdvanceAll()
    {
        var count = s_tweens.Count; // tweens that a callback adds start in the next frame
        for (var i = 0; i < count; i++)
            if (s_tweens[i].IsPlaying && !ExceptionGuard.Run(s_tweens[i], static it => it.Advance()))
                s_tweens[i].Kill();
        s_tweens.RemoveAll(static it => !it.IsPlaying);
    }

    private void Advance()
    {
        if (!IsTargetAlive)
        {
            Kill();
            return;
        }
        _elapsed += _ignoresTimeScale ? Time.RealDelta : Time.Delta;
        if (_elapsed < _delay)
            return;
        if (!_hasStartValue)
            (_startValue, _hasStartValue) = (_getValue!(_subject), true);
        var loops = _duration <= 0 ? float.PositiveInfinity : (_elapsed - _delay) / _duration;
        if (_loopCount > 0 && loops >= _loopCount)
        {
            Complete();
            return;
        }
        if (float.IsInfinity(loops))
            loops = 1;
        var progress = loops - MathF.Floor(loops);
        Apply(_isYoyo && (int)loops % 2 == 1 ? 1 - progress : progress);
    }

    private void Apply(float time)
    {
        if (!_hasStartValue)
            (_startValue, _hasStartValue) = (_getValue!(_subject), true);
        _setValue(_subject, time >= 1 ? _endValue : _startValue + (_endValue - _startValue) * _ease.Evaluate(time));
    }

    private void Finish()
    {
        IsPlaying = false;
        try
        {
            _onComplete?.Invoke();
        }
        finally
        {
            _completion?.TrySetResult();
        }
    }
}
