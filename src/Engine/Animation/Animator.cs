namespace Emberwatch.Engine;

/// <summary>An <see cref="Animator"/> state that animates objects instead of a rig. Defined in a template.</summary>
/// <example><code>
/// &lt;Add.Animator defaultState="title_00" ignoreTimeScale="true"&gt;
///   &lt;states name="title_00"&gt; &lt;steps target="logo" scale="0 > 1" ease="OutBack" /&gt; &lt;/states&gt;
/// &lt;/Add.Animator&gt;
/// </code></example>
public sealed class AnimatorState
{
    public string Name = "";
    public bool Loop;

    /// <summary>In seconds. 0: the state ends with the last of its <see cref="Steps"/>.</summary>
    public float Duration;

    public List<SequenceStep> Steps = [];
}

/// <summary>
/// Plays animation states by name. A state is either a clip of the rig (the <see cref="RigView"/> on this object or a
/// descendant) or one of <see cref="States"/>, which animate objects instead. A rig plays several layers at once, whose poses are
/// added: 0 is the body, 1 the weapon, 2 an attack. When the clip on a layer changes, there is a short crossfade.
/// </summary>
public sealed partial class Animator : Component
{
    private RigView? _view;
    private int _lastViewVersion;
    private Layer[] _layers = [];
    private bool _wasNeverEnabled = true;
    private bool _wasDeactivated;
    private bool _isRegistered;

    public List<AnimatorState> States = [];

    /// <summary>The state that plays when the object is activated. See also <see cref="KeepStateOnDisable"/>.</summary>
    public string DefaultState { get; set; } = "idle";

    public float Speed { get; set; } = 1;

    public bool IgnoreTimeScale { get; set; }

    /// <summary>When the object is activated again, continues the last state instead of playing the default one.</summary>
    public bool KeepStateOnDisable { get; set; }

    /// <summary>Starts the default state at a random time, so that a crowd doesn't move in sync.</summary>
    public bool RandomizeStartTime { get; set; }

    /// <summary>Plays a state; restarts it if already playing. Returns false if there is no such state.</summary>
    /// <param name="time">Where to start within the state, in seconds.</param>
    public bool Play(string state, int layer = 0, float time = 0)
    {
        var clip = FindClip(state);
        var animatorState = clip is null ? FindAnimatorState(state) : null;
        if (clip is null && animatorState is null)
            return false;
        while (_layers.Length <= layer)
            _layers = [.. _layers, new Layer()];
        _layers[layer].Start(state, clip, animatorState is null ? null : GetTimeline(animatorState), animatorState, time);
        if (clip is not null)
        {
            _view!.Player!.Play(state, layer, time);
            _view.IsPoseStale = true;
        }
        return true;
    }

    /// <summary>Stops the state on a layer, so that it no longer affects the pose.</summary>
    public void Stop(int layer)
    {
        if (layer >= _layers.Length)
            return;
        _layers[layer].End();
        if (View is not { Player: { } player })
            return;
        player.Stop(layer);
        View.IsPoseStale = true;
    }

    public bool HasState(string state) => FindClip(state) is not null || FindAnimatorState(state) is not null;

    /// <summary>Name of the current state on a layer, or an empty string.</summary>
    public string GetState(int layer = 0)
    {
        _ = View; // called for its side effect: updates the states if the rig was replaced
        if (layer < _layers.Length && _layers[layer].Name.Length > 0)
            return _layers[layer].Name;
        return layer == 0 && _wasNeverEnabled && HasState(DefaultState) ? DefaultState : "";
    }

    /// <summary>Duration of the state on layer 0 in seconds, at speed 1.</summary>
    public float StateLength => GetStateLength(GetState());

    /// <summary>Whether the state on a layer has reached its end. Also true if no state is playing there.</summary>
    public bool IsFinished(int layer = 0) => layer >= _layers.Length || _layers[layer].IsFinished;

    public bool IsLooping(int layer = 0) => layer < _layers.Length && _layers[layer].IsLooping;

    /// <summary>Duration of a state in seconds, or 0 if there is no such state.</summary>
    public float GetStateLength(string state) =>
        FindClip(state)?.Length ?? (FindAnimatorState(state) is { } animatorState ? GetAnimatorStateLength(animatorState) : 0);

    /// <summary>Advances the animation immediately. Pass 0 to show a new state in the current frame.</summary>
    public void Advance(float seconds)
    {
        seconds *= Speed;
        var view = View;
        for (var i = 0; i < _layers.Length; i++)
            _layers[i].Advance(seconds);
        if (view is { Player: { } player })
        {
            player.Advance(seconds);
            view.IsPoseStale = true;
        }
    }

    internal override void OnEnableInternal()
    {
        if (!_isRegistered)
            s_animators.Add(this);
        _isRegistered = true;
        if (_wasNeverEnabled || _wasDeactivated && !KeepStateOnDisable)
            Restart();
        else if (_wasDeactivated)
            View?.Player?.SkipNextCrossfade();
        _wasDeactivated = false;
    }

    internal override void OnDisableInternal() => _wasDeactivated |= !Object.Active;

    private void Restart()
    {
        (_wasNeverEnabled, _wasDeactivated) = (false, false);
        foreach (var layer in _layers)
            layer.End();
        View?.Player?.Reset();
        Play(DefaultState, 0, RandomizeStartTime ? Random.Shared.NextSingle() * GetStateLength(DefaultState) : 0);
    }
}
