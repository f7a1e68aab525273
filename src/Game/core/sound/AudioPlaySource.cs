namespace Bramwick.Sounds;

/// <summary>An audio source with its own volume, which is multiplied by the global volume.</summary>
public sealed class AudioPlaySource(AudioSource source, float localVolume)
{
    private bool _isPaused;

    /// <summary>
    /// Expected time until the sound ends, in seconds of game time. Too short at double game speed, so check
    /// <see cref="IsFinished"/> as well.
    /// </summary>
    internal float SecondsLeft;

    public AudioSource source = source;
    public float localVolume = localVolume;

    public string Name => source.Object.Name;

    public bool IsPlaying => source.IsPlaying;

    /// <summary>Whether playback has ended. False while paused.</summary>
    internal bool IsFinished => !_isPaused && !source.IsPlaying;

    public void SetVolume(float globalVolume) => source.Volume = localVolume * globalVolume;

    public void PlayOneShot(SoundData clip) => source.PlayOneShot(clip);

    public void Stop()
    {
        _isPaused = false;
        source.Stop();
    }

    public void Pause()
    {
        _isPaused = true;
        source.Pause();
    }

    public void UnPause()
    {
        _isPaused = false;
        source.Resume();
    }

    public void Destroy() => source.DestroyNow();
}
