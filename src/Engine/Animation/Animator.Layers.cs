namespace Emberwatch.Engine;

public sealed partial class Animator
{
    // All enabled animators. Disabled ones are removed in the next frame: removal during the loop would skip others.
    private static readonly List<Animator> s_all = [];
    private readonly Dictionary<AnimatorState, Movement> _movements = [];

    static Animator() => Loop.On(Phase.Animation, static () =>
    {
        s_all.RemoveAll(static it => !(it._listed = it.Running));
        Guard.Each(s_all, static it =>
        {
            if (it.Running && (it.IgnoreTimeScale ? Time.RealDelta : Time.Delta) is > 0 and var seconds)
                it.Advance(seconds);
        });
    });

    /// <summary>The rig to animate. If the rig has changed, the current states continue on the new one.</summary>
    private RigView? View
    {
        get
        {
            if (!_view.Alive())
                (_view, _viewChange) = (FindView(Object), -1);
            if (_view is null || _viewChange == _view.Change)
                return _view;
            _viewChange = _view.Change;
            var player = _view.Player;
            for (var i = 0; i < _layers.Length; i++)
                if (_layers[i] is { Clip: not null } layer && player?.Play(layer.Name, i, layer.Time) != true)
                    layer.End();
            if (!_fresh && (_layers.Length == 0 || _layers[0].Name.Length == 0))
                Play(DefaultState);
            return _view;
        }
    }

    /// <summary>Finds the rig on an object or its descendants. Skips those that have their own animator.</summary>
    private static RigView? FindView(SceneObject it)
    {
        if (it.Get<RigView>() is { } own)
            return own;
        for (var i = 0; i < it.Children.Count; i++)
            if (it.Children[i].Get<Animator>() is null && FindView(it.Children[i]) is { } found)
                return found;
        return null;
    }

    private ClipData? Clip(string state) => View?.Player is { } player && player.Rig.Clips.TryGetValue(state, out var clip) ? clip.Data : null;

    private AnimatorState? ObjectState(string name)
    {
        for (var i = 0; i < States.Count; i++)
            if (States[i].Name == name)
                return States[i];
        return null;
    }

    private Movement MovementOf(AnimatorState state) =>
        _movements.TryGetValue(state, out var known) ? known : _movements[state] = new Movement(Object, state.Steps);

    private float LengthOf(AnimatorState state) => state.Seconds > 0 ? state.Seconds : MovementOf(state).Length;

    /// <summary>Raises all clip events since the last call. Listeners may play another state or destroy the animator.</summary>
    private void Tell(Layer layer)
    {
        if (layer.Clip is not { Events.Length: > 0 } clip)
            return;
        var (from, to) = (layer.Heard, layer.Time);
        layer.Heard = to;
        if (Told is null)
            return;
        foreach (var it in clip.Events)
        {
            var happened = clip.Loop && clip.Length > 0
                ? MathF.Floor((to - it.Time) / clip.Length) > MathF.Floor((from - it.Time) / clip.Length)
                : from < it.Time && it.Time <= to;
            if (happened)
                Told?.Invoke(it.Name);
            if (layer.Clip != clip || layer.Heard != to)
                return;
        }
    }

    private sealed class Layer
    {
        public string Name = "";
        public ClipData? Clip;
        public Movement? Steps;
        public float Time;

        /// <summary>Events up to this time have been raised.</summary>
        public float Heard;

        private float _length;
        private bool _loop;
        private int _round;

        public bool Finished => Name.Length == 0 || !_loop && Time >= _length;

        public bool Loops => Name.Length > 0 && _loop;

        public void Begin(string name, ClipData? clip, Movement? steps, AnimatorState? state, float time)
        {
            (Name, Clip, Steps, Time) = (name, clip, steps, time);
            Heard = time - 1e-4f; // so that an event at the very start is raised too
            _length = clip?.Length ?? (state!.Seconds > 0 ? state.Seconds : steps!.Length);
            _loop = clip?.Loop ?? state!.Loop;
            _round = 0;
            steps?.Begin();
            Show();
        }

        public void End() => (Name, Clip, Steps) = ("", null, null);

        public void Advance(float seconds)
        {
            if (Steps is not null && Finished)
                return; // the animation has ended: don't overwrite what game code has changed since
            Time += seconds;
            Show();
        }

        private void Show()
        {
            if (Steps is not { } steps)
                return;
            if (!_loop || _length <= 0)
            {
                steps.Show(Time);
                return;
            }
            var round = (int)(Time / _length);
            if (round != _round)
                steps.Begin();
            _round = round;
            steps.Show(Time - round * _length);
        }
    }
}
