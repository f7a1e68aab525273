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
    private List<Track>? _tracks;
    private Tween? _run;
    private float _length;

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

    /// <summary>Begins anew, also while it plays.</summary>
    public void Play()
    {
        Stop();
        _tracks ??= MakeTracks();
        foreach (var track in _tracks)
            track.Prepare(_tracks);
        _run = Tween.Value(0, _length, Show).In(_length).With(Ease.Linear).Repeat(Loops, Yoyo).On(Object);
        if (Unscaled)
            _run.RealTime();
    }

    /// <summary>Leaves everything where it is now.</summary>
    public void Stop() => _run?.Kill();

    /// <summary>Jumps to the end.</summary>
    public void Complete() => _run?.Complete();

    protected override void OnEnable()
    {
        if (PlayOnEnable)
            Play();
    }

    private void Show(float time)
    {
        Elapsed = time;
        for (var i = 0; i < Steps.Count; i++)
            if (Steps[i] is { Active: { } active } step && time >= step.At)
                (step.Target ?? Object).SetActive(active);
        for (var i = 0; i < _tracks!.Count; i++)
            _tracks[i].Show(time);
    }

    private List<Track> MakeTracks()
    {
        var tracks = new List<Track>();
        foreach (var step in Steps)
        {
            _length = MathF.Max(_length, step.At + step.Seconds);
            Add(Track.Kind.Scale, step.Scale);
            Add(Track.Kind.Rotation, step.Rotation);
            Add(Track.Kind.Move, step.Move);
            Add(Track.Kind.Alpha, step.Alpha);
            Add(Track.Kind.Color, step.Color);
            Add(Track.Kind.Flash, step.Flash);

            void Add(Track.Kind kind, Change? change)
            {
                if (change is not null)
                    tracks.Add(new Track(step.Target ?? Object, step, kind, change));
            }
        }
        return tracks;
    }
}
