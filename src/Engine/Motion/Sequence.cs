namespace Emberwatch.Engine;

/// <summary>
/// An animation of one or more objects, defined in a template. Continues when the object with this component is deactivated.
/// </summary>
/// <example><code>
/// &lt;Add.Sequence unscaled="true"&gt;
///   &lt;steps target="panel" scale="0.8 > 1" ease="OutBack" duration="0.15" /&gt;
/// </code></example>
public sealed class Sequence : Component
{
    private SequenceTimeline? _timeline;
    private Tween? _tween;

    public List<SequenceStep> Steps = [];

    /// <summary>Ignores <see cref="Time.Scale"/>: continues while the game is paused.</summary>
    public bool Unscaled;

    public bool PlayOnEnable = true;

    /// <summary>Number of times to play. 0: repeats forever.</summary>
    public int Loops = 1;

    /// <summary>Ping-pong: plays every other loop backwards.</summary>
    public bool Yoyo;

    public bool IsPlaying => _tween is { IsPlaying: true };

    /// <summary>Seconds into the current loop.</summary>
    public float Elapsed { get; private set; }

    /// <summary>Duration of one loop in seconds.</summary>
    public float Duration => Timeline.Duration;

    private SequenceTimeline Timeline => _timeline ??= new SequenceTimeline(Object, Steps);

    /// <summary>Plays from the start; restarts if already playing.</summary>
    public void Play()
    {
        Stop();
        Elapsed = 0;
        Timeline.Reset();
        _tween = Tween.Value(0, Duration, Show).WithDuration(Duration).WithEase(Ease.Linear).Repeat(Loops, Yoyo).BindTo(Object);
        if (Unscaled)
            _tween.IgnoreTimeScale();
    }

    /// <summary>Stops the animation and leaves all objects as they are.</summary>
    public void Stop() => _tween?.Kill();

    /// <summary>Jumps to the end of the animation.</summary>
    public void Complete() => _tween?.Complete();

    internal override void OnEnableInternal()
    {
        if (PlayOnEnable)
            Play();
    }

    private void Show(float time)
    {
        if (time < Elapsed && !Yoyo)
            Timeline.Reset(); // a new loop starts: return to the start values
        Elapsed = time;
        Timeline.Show(time);
    }
}
