namespace Emberwatch.Engine;

/// <summary>Plays sounds in real time, whatever the time scale.</summary>
public sealed class AudioSource : Component
{
    public SoundData? Clip { get; set; }

    public bool Loop { get; set; }

    public float Pitch { get; set; } = 1;

    /// <summary>Holds for what plays already, one-shots included.</summary>
    public float Volume { get; set; } = 1;

    /// <summary>The clip or a one-shot is heard, or waits for its delay. Paused ones don't count.</summary>
    public bool IsPlaying => throw new NotImplementedException();

    public void Play(float delay = 0) => throw new NotImplementedException();

    /// <summary>Plays a sound besides all others of this source.</summary>
    public void PlayOneShot(SoundData clip, float volume = 1) => throw new NotImplementedException();

    public void Stop() => throw new NotImplementedException();

    public void Pause() => throw new NotImplementedException();

    public void Resume() => throw new NotImplementedException();
}
