namespace Bramwick.Sounds;

/// <summary>One playing source and its own share of the volume.</summary>
public sealed class AudioPlaySource(AudioSource source, float localVolume)
{
    private bool _paused;

    /// <summary>Seconds of game time that are its own; longer only if it is still heard.</summary>
    internal float TimeLeft;

    public AudioSource source = source;
    public float localVolume = localVolume;

    public string Name => source.Object.Name;

    public bool IsPlaying => source.IsPlaying;

    /// <summary>Neither heard nor merely paused.</summary>
    internal bool IsFinished => !_paused && !source.IsPlaying;

    public void SetVolume(float globalVolume) => source.Volume = localVolume * globalVolume;

    public void PlayOneShot(SoundData clip) => source.PlayOneShot(clip);

    public void Stop()
    {
        _paused = false;
        source.Stop();
    }

    public void Pause()
    {
        _paused = true;
        source.Pause();
    }

    public void UnPause()
    {
        _paused = false;
        source.Resume();
    }

    public void Destroy() => source.DestroyNow();
}
