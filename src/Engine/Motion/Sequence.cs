namespace Emberwatch.Engine;

/// <summary>
/// Movements of several objects, written down in a template. It runs on when its object is hidden, as tweens do.
/// </summary>
/// <example><code>
/// &lt;Add.Sequence unscaled="true"&gt;
///   &lt;steps target="panel" scale="0.8 > 1" ease="OutBack" seconds="0.15" /&gt;
/// </code></example>
public sealed class Sequence : Component
{
    private Movement? _movement;
    private Tween? _run;

    public List<SequenceStep> Steps = [];

    /// <summary>Keeps its pace while the world stands still.</summary>
    public bool Unscaled;

    public bool PlayOnEnable = true;

    /// <summary>0: for ever.</summary>
    public int Loops = 1;

    /// <summary>Every second loop runs backwards.</summary>
    public bool Yoyo;

    public bool IsPlaying => _run is { Playing: true };

    /// <summary>Seconds into the current loop.</summary>
    public float Elapsed { get; private set; }

    /// <summary>Seconds of one loop.</summary>
    public float Length => Movement.Length;

    private Movement Movement => _movement ??= new Movement(Object, Steps);

    /// <summary>Begins anew, also while it plays.</summary>
    public void Play()
    {
        Stop();
        Elapsed = 0;
        Movement.Begin();
        _run = Tween.Value(0, Length, Show).In(Length).With(Ease.Linear).Repeat(Loops, Yoyo).On(Object);
        if (Unscaled)
            _run.RealTime();
    }

    /// <summary>Leaves everything where it is now.</summary>
    public void Stop() => _run?.Kill();

    /// <summary>Jumps to the end.</summary>
    public void Complete() => _run?.Complete();

    internal override void Joined()
    {
        if (PlayOnEnable)
            Play();
    }

    private void Show(float time)
    {
        if (time < Elapsed && !Yoyo)
            Movement.Begin(); // a new round: later steps wait for their turn again
        Elapsed = time;
        Movement.Show(time);
    }
}
