namespace Emberwatch.Engine;

public sealed partial class Animator
{
    // All enabled animators. Disabled animators are removed in the next frame: removal during the loop would skip an animator.
    private static readonly List<Animator> s_animators = [];
    private readonly Dictionary<AnimatorState, SequenceTimeline> _timelines = [];

    static Animator() => GameLoop.AddCallback(FramePhase.Animation, static () =>
    {
        s_animators.RemoveAll(static it => !(it._isRegistered = it.IsRunning));
        ExceptionGuard.ForEach(s_animators, static it =>
        {
            if (it.IsRunning && (it.IgnoreTimeScale ? Time.RealDelta : Time.Delta) is > 0 and var seconds)
                it.Advance(seconds);
        });
    });

    /// <summary>The animated rig. When the rig is replaced, the current states continue on the new rig.</summary>
    private RigView? View
    {
        get
        {
            if (!_view.IsAlive())
                (_view, _lastViewVersion) = (FindView(Object), -1);
            if (_view is null || _lastViewVersion == _view.Version)
                return _view;
            _lastViewVersion = _view.Version;
            var player = _view.Player;
            for (var i = 0; i < _layers.Length; i++)
                if (_layers[i] is { Clip: not null } layer && player?.Play(layer.Name, i, layer.Time) != true)
                    layer.End();
            if (!_wasNeverEnabled && (_layers.Length == 0 || _layers[0].Name.Length == 0))
                Play(DefaultState);
            return _view;
        }
    }

    /// <summary>Finds the rig on an object or its descendants. Skips descendants that have their own animator.</summary>
    private static RigView? FindView(SceneObject target)
    {
        if (target.Get<RigView>() is { } own)
            return own;
        for (var i = 0; i < target.Children.Count; i++)
            if (target.Children[i].Get<Animator>() is null && FindView(target.Children[i]) is { } found)
                return found;
        return null;
    }

    private ClipData? FindClip(string state) => View?.Player is { } player && player.Rig.Clips.TryGetValue(state, out var clip) ? clip.Data : null;

    private AnimatorState? FindAnimatorState(string name)
    {
        for (var i = 0; i < States.Count; i++)
            if (States[i].Name == name)
                return States[i];
        return null;
    }

    private SequenceTimeline GetTimeline(AnimatorState state) =>
        _timelines.TryGetValue(state, out var known) ? known : _timelines[state] = new SequenceTimeline(Object, state.Steps);

    private float GetAnimatorStateLength(AnimatorState state) => state.Duration > 0 ? state.Duration : GetTimeline(state).Duration;

    private sealed class Layer
    {
        public string Name = "";
        public ClipData? Clip;
        public SequenceTimeline? Timeline;
        public float Time;

        private float _length;
        private bool _isLooping;
        private int _loopIndex;

        public bool IsFinished => Name.Length == 0 || !_isLooping && Time >= _length;

        public bool IsLooping => Name.Length > 0 && _isLooping;

        public void Start(string name, ClipData? clip, SequenceTimeline? steps, AnimatorState? state, float time)
        {
            (Name, Clip, Timeline, Time) = (name, clip, steps, time);
            _length = clip?.Length ?? (state!.Duration > 0 ? state.Duration : steps!.Duration);
            _isLooping = clip?.Loop ?? state!.Loop;
            _loopIndex = 0;
            steps?.Reset();
            Show();
        }

        public void End() => (Name, Clip, Timeline) = ("", null, null);

        public void Advance(float seconds)
        {
            if (Timeline is not null && IsFinished)
                return; // the animation has ended: don't overwrite what game code has changed since
            Time += seconds;
            Show();
        }

        private void Show()
        {
            if (Timeline is not { } steps)
                return;
            if (!_isLooping || _length <= 0)
            {
                steps.Show(Time);
                return;
            }
            var loopIndex = (int)(Time / _length);
            if (loopIndex != _loopIndex)
                steps.Reset();
            _loopIndex = loopIndex;
            steps.Show(Time - loopIndex * _length);
        }
    }
}
