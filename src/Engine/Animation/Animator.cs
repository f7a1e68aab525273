namespace Emberwatch.Engine;

/// <summary>
/// Plays states by name: clips of the <see cref="RigView"/> on its object, or of keyed tracks that move, scale, fade
/// and switch the objects below. Layers add up: the body on 0, a weapon on 1, a blow on 2.
/// </summary>
public sealed class Animator : Component
{
    /// <summary>Begins by itself whenever the object is activated, unless <see cref="KeepState"/> remembers another.</summary>
    public string DefaultState { get; set; } = "idle";

    public float Speed { get; set; } = 1;

    /// <summary>Runs on real time, also while the world stands still.</summary>
    public bool IgnoreTimeScale { get; set; }

    /// <summary>Goes on where it was after a time of being switched off.</summary>
    public bool KeepState { get; set; }

    /// <summary>Begins loops at a random moment, so that a crowd does not march in step.</summary>
    public bool RandomStart { get; set; }

    /// <summary>What the clips tell: "hit", "effect", "step", "cry".</summary>
    public event Action<string>? Told { add => throw new NotImplementedException(); remove => throw new NotImplementedException(); }

    /// <summary>Plays a state from its start, also when it plays already. False, and nothing changes, when there is none.</summary>
    public bool Play(string state, int layer = 0, float time = 0) => throw new NotImplementedException();

    public void Stop(int layer) => throw new NotImplementedException();

    public bool Has(string state) => throw new NotImplementedException();

    /// <summary>Name of the state on a layer, empty when it has none.</summary>
    public string State(int layer = 0) => throw new NotImplementedException();

    /// <summary>Seconds of the state on layer 0 at speed 1.</summary>
    public float StateLength => throw new NotImplementedException();

    /// <summary>Seconds of a clip, 0 when there is none of that name.</summary>
    public float ClipLength(string state) => throw new NotImplementedException();

    /// <summary>Moves on by so many seconds now; 0 shows a new pose in this very frame.</summary>
    public void Advance(float seconds) => throw new NotImplementedException();
}
