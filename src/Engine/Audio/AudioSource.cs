namespace Emberwatch.Engine;

/// <summary>Plays sounds in real time, regardless of the time scale. Stops when its object is deactivated.</summary>
public sealed class AudioSource : Component
{
    private float _volume = 1, _pitch = 1;

    public SoundData? Clip { get; set; }

    public bool Loop { get; set; }

    public float Pitch
    {
        get => _pitch;
        set
        {
            _pitch = value;
            AudioPlayer.ForEachVoice(this, static (voice, self) => voice.Pitch = self._pitch);
        }
    }

    /// <summary>Volume of all sounds of this source, including those already playing.</summary>
    public float Volume
    {
        get => _volume;
        set
        {
            if (_volume == value)
                return;
            _volume = value;
            AudioPlayer.ForEachVoice(this, static (voice, self) => voice.Gain = voice.SoundGain * self._volume);
        }
    }

    /// <summary>Whether the clip or a one-shot is playing or waiting for its delay. Paused sounds don't count.</summary>
    public bool IsPlaying => AudioPlayer.IsPlaying(this);

    /// <summary>Plays the clip from its start.</summary>
    public void Play(float delay = 0)
    {
        AudioPlayer.ForEachVoice(this, static (voice, _) => voice.IsFadingOut |= voice.IsMain);
        if (Clip is not null && IsRunning)
            AudioPlayer.Start(this, Clip, main: true, Loop, 1, delay);
    }

    /// <summary>Plays a sound without stopping the others of this source.</summary>
    public void PlayOneShot(SoundData clip, float volume = 1)
    {
        if (IsRunning)
            AudioPlayer.Start(this, clip, main: false, loop: false, volume, 0);
    }

    public void Stop() => AudioPlayer.ForEachVoice(this, static (voice, _) => voice.IsFadingOut = true);

    public void Pause() => AudioPlayer.ForEachVoice(this, static (voice, _) => voice.IsPaused = true);

    public void Resume() => AudioPlayer.ForEachVoice(this, static (voice, _) => voice.IsPaused = false);

    internal override void OnDisableInternal() => Stop();
}
