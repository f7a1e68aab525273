namespace Emberwatch.Engine;

/// <summary>A movement of the objects below an <see cref="Animator"/>, written down in a template.</summary>
/// <example><code>
/// &lt;Add.Animator defaultState="title_00" ignoreTimeScale="true"&gt;
///   &lt;states name="title_00"&gt; &lt;steps target="logo" scale="0 > 1" ease="OutBack" /&gt; &lt;/states&gt;
/// &lt;/Add.Animator&gt;
/// </code></example>
public sealed class AnimatorState
{
    public string Name = "";
    public bool Loop;

    /// <summary>0: until the last step has ended.</summary>
    public float Seconds;

    public List<SequenceStep> Steps = [];
}

/// <summary>
/// Plays states by name: clips of the <see cref="RigView"/> here or below, or movements of objects from
/// <see cref="States"/>. Layers add up on a rig: the body on 0, a weapon on 1, a blow on 2; a clip takes over from the
/// one before in a moment.
/// </summary>
public sealed partial class Animator : Component
{
    private RigView? _view;
    private int _viewChange;
    private Layer[] _layers = [];
    private bool _fresh = true; // has not begun yet
    private bool _wasAway;
    private bool _listed;

    public List<AnimatorState> States = [];

    /// <summary>Begins by itself whenever the object is activated, unless <see cref="KeepState"/> remembers another.</summary>
    public string DefaultState { get; set; } = "idle";

    public float Speed { get; set; } = 1;

    /// <summary>Runs on real time, also while the world stands still.</summary>
    public bool IgnoreTimeScale { get; set; }

    /// <summary>Goes on where it was after a time of being switched off.</summary>
    public bool KeepState { get; set; }

    /// <summary>Begins the default state at a random moment of it, so that a crowd does not march in step.</summary>
    public bool RandomStart { get; set; }

    /// <summary>What the clips tell: "hit", "effect", "step", "cry".</summary>
    public event Action<string>? Told;

    /// <summary>Plays a state from its start, also when it plays already. False, and nothing changes, when there is none.</summary>
    /// <param name="time">Seconds into the state to begin at.</param>
    public bool Play(string state, int layer = 0, float time = 0)
    {
        var clip = Clip(state);
        var objects = clip is null ? ObjectState(state) : null;
        if (clip is null && objects is null)
            return false;
        while (_layers.Length <= layer)
            _layers = [.. _layers, new Layer()];
        _layers[layer].Begin(state, clip, objects is null ? null : MovementOf(objects), objects, time);
        if (clip is not null)
        {
            _view!.Player!.Play(state, layer, time);
            _view.Stale = true;
        }
        return true;
    }

    /// <summary>Takes a layer's part out of the pose.</summary>
    public void Stop(int layer)
    {
        if (layer >= _layers.Length)
            return;
        _layers[layer].End();
        if (View is not { Player: { } player })
            return;
        player.Stop(layer);
        View.Stale = true;
    }

    public bool Has(string state) => Clip(state) is not null || ObjectState(state) is not null;

    /// <summary>Name of the state on a layer, empty when it has none.</summary>
    public string State(int layer = 0)
    {
        _ = View; // another drawing may lack the state
        if (layer < _layers.Length && _layers[layer].Name.Length > 0)
            return _layers[layer].Name;
        return layer == 0 && _fresh && Has(DefaultState) ? DefaultState : "";
    }

    /// <summary>Seconds of the state on layer 0 at speed 1.</summary>
    public float StateLength => ClipLength(State());

    /// <summary>A state that does not loop has come to its end, or there is none.</summary>
    public bool Finished(int layer = 0) => layer >= _layers.Length || _layers[layer].Finished;

    /// <summary>The state on a layer goes round by itself.</summary>
    public bool Loops(int layer = 0) => layer < _layers.Length && _layers[layer].Loops;

    /// <summary>Seconds of a clip, 0 when there is none of that name.</summary>
    public float ClipLength(string state) =>
        Clip(state)?.Length ?? (ObjectState(state) is { } objects ? LengthOf(objects) : 0);

    /// <summary>Moves on by so many seconds now; 0 shows a new pose in this very frame.</summary>
    public void Advance(float seconds)
    {
        seconds *= Speed;
        var view = View;
        for (var i = 0; i < _layers.Length; i++)
            _layers[i].Advance(seconds);
        if (view is { Player: { } player })
        {
            player.Advance(seconds);
            view.Stale = true;
        }
        for (var i = 0; i < _layers.Length && !IsDestroyed; i++)
            Tell(_layers[i]);
    }

    internal override void Joined()
    {
        if (!_listed)
            s_all.Add(this);
        _listed = true;
        if (_fresh || _wasAway && !KeepState)
            Restart();
        else if (_wasAway)
            View?.Player?.ForgetPose();
        _wasAway = false;
    }

    internal override void Left() => _wasAway |= !Object.Active;

    private void Restart()
    {
        (_fresh, _wasAway) = (false, false);
        foreach (var layer in _layers)
            layer.End();
        View?.Player?.Reset();
        Play(DefaultState, 0, RandomStart ? Random.Shared.NextSingle() * ClipLength(DefaultState) : 0);
    }
}
