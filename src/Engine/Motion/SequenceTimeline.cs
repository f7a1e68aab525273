namespace Emberwatch.Engine;

/// <summary>Evaluates an animation made of <see cref="SequenceStep"/>s at a given time. Can also play it backwards.</summary>
internal sealed class SequenceTimeline
{
    private readonly SceneObject _defaultTarget;
    private readonly List<SequenceStep> _steps;
    private readonly List<SequenceTrack> _tracks = [];

    /// <param name="defaultTarget">Target of the steps that don't name one.</param>
    public SequenceTimeline(SceneObject defaultTarget, List<SequenceStep> steps)
    {
        (_defaultTarget, _steps) = (defaultTarget, steps);
        foreach (var step in steps)
        {
            Duration = MathF.Max(Duration, step.StartTime + step.Duration);
            Add(SequenceTrack.Kind.Scale, step.Scale);
            Add(SequenceTrack.Kind.Rotation, step.Rotation);
            Add(SequenceTrack.Kind.Move, step.Move);
            Add(SequenceTrack.Kind.Alpha, step.Alpha);
            Add(SequenceTrack.Kind.Color, step.Color);
            Add(SequenceTrack.Kind.Flash, step.Flash);

            void Add(SequenceTrack.Kind kind, Change? change)
            {
                if (change is not null)
                    _tracks.Add(new SequenceTrack(step.Target ?? defaultTarget, step, kind, change));
            }
        }
    }

    public float Duration { get; }

    /// <summary>Returns to the start of the animation: sets the animated properties to their start values.</summary>
    public void Reset()
    {
        foreach (var track in _tracks)
            track.ApplyStartValue(_tracks);
    }

    public void Show(float time)
    {
        for (var i = 0; i < _steps.Count; i++)
            if (_steps[i] is { Active: { } active } step && time >= step.StartTime && !IsOverridden(i, time))
                (step.Target ?? _defaultTarget).SetActive(active);
        for (var i = 0; i < _tracks.Count; i++)
            _tracks[i].Show(time);
    }

    /// <summary>
    /// Whether a later step has activated or deactivated the same object since. Only the latest step may be applied, or the
    /// object would be switched on and off in every frame.
    /// </summary>
    private bool IsOverridden(int index, float time)
    {
        var step = _steps[index];
        for (var i = 0; i < _steps.Count; i++)
            if (i != index && _steps[i] is { Active: not null } other && (other.Target ?? _defaultTarget) == (step.Target ?? _defaultTarget) && time >= other.StartTime
                && (other.StartTime > step.StartTime || other.StartTime == step.StartTime && i > index))
                return true;
        return false;
    }
}
