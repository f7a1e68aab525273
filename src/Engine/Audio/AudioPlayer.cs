namespace Emberwatch.Engine;

/// <summary>
/// Mixes all playing sounds into one stream, which the audio device requests on its own thread. Without a device, sounds
/// advance silently, so that code waiting for the end of a sound continues.
/// </summary>
public static class AudioPlayer
{
    public const int SampleRate = 44100;

    private const int MaxVoices = 64;

    /// <summary>Maximum number of voices that play the same sound, for example when a skill hits forty monsters at once.</summary>
    private const int MaxVoicesPerSound = 4;

    // Min. seconds between two starts of the same sound. Closer together, the two would merge into one loud sound.
    private const double MinStartInterval = 0.03;

    private static readonly Lock s_lock = new();
    private static readonly Voice[] s_voices = new Voice[MaxVoices];
    private static float s_limiterGain = 1;

    static AudioPlayer()
    {
        for (var i = 0; i < MaxVoices; i++)
            s_voices[i] = new Voice();
        GameLoop.AddCallback(FramePhase.End, static () =>
        {
            if (!HasDevice)
                AdvanceSilently(Time.RealDelta);
        });
    }

    /// <summary>Whether the window is minimized. The game is paused and muted meanwhile.</summary>
    internal static bool IsWindowMinimized { get; set; }

    /// <summary>Whether an audio device plays the mixed sounds.</summary>
    public static bool HasDevice { get; internal set; }

    /// <summary>Fills the buffer with the next samples: stereo, interleaved, -1 to 1. Called on the audio thread.</summary>
    public static void Mix(Span<float> stereo)
    {
        stereo.Clear();
        lock (s_lock)
            foreach (var voice in s_voices)
                if (voice.Owner is not null && !voice.Mix(stereo))
                    voice.Free();

        // Limiter: reduces the volume when many voices together are too loud, and raises it slowly afterwards. Prevents clipping.
        var peak = 0f;
        foreach (var sample in stereo)
            peak = MathF.Max(peak, MathF.Abs(sample));
        var maxGain = peak > 32000 ? 32000 / peak : 1;
        var gain = MathF.Min(s_limiterGain, maxGain);
        s_limiterGain = IsWindowMinimized ? 0 : MathF.Min(s_limiterGain + 0.02f, maxGain);
        var gainStep = 2 * (s_limiterGain - gain) / stereo.Length;
        for (var i = 0; i < stereo.Length; i += 2, gain += gainStep)
        {
            stereo[i] *= gain / 32768;
            stereo[i + 1] *= gain / 32768;
        }
    }

    private static void AdvanceSilently(double seconds)
    {
        lock (s_lock)
            foreach (var voice in s_voices)
                if (voice.Owner is not null && !voice.Skip(seconds))
                    voice.Free();
    }

    internal static void Start(AudioSource owner, SoundData sound, bool main, bool loop, float gain, float delay)
    {
        sound = ClipSelector.Choose(sound);
        sound.Preload(); // decode before taking the lock: the audio thread needs the lock for mixing
        lock (s_lock)
        {
            if (FindFreeVoice(sound, loop) is not { } voice)
                return;
            voice.Start(sound);
            (voice.Owner, voice.IsMain, voice.IsLooping, voice.Pitch) = (owner, main, loop, owner.Pitch);
            (voice.SoundGain, voice.Gain) = (gain, gain * owner.Volume);
            (voice.Delay, voice.StartTime) = (delay, Time.ExactRealNow);
        }
    }

    internal static void ForEachVoice(AudioSource owner, Action<Voice, AudioSource> change)
    {
        lock (s_lock)
            foreach (var voice in s_voices)
                if (voice.Owner == owner)
                    change(voice, owner);
    }

    internal static bool IsPlaying(AudioSource owner)
    {
        foreach (var voice in s_voices)
            if (voice.Owner == owner && voice is { IsPlaying: true, IsPaused: false })
                return true;
        return false;
    }

    /// <summary>
    /// Returns a voice for a new sound, or null if the sound must be skipped. If no voice is free, a looping sound takes over the
    /// oldest voice. If too many voices play the same sound, the oldest of them fades out.
    /// </summary>
    private static Voice? FindFreeVoice(SoundData sound, bool loop)
    {
        Voice? free = null, oldest = null, oldestSame = null;
        var sameCount = 0;
        foreach (var voice in s_voices)
        {
            if (voice.Owner is null)
            {
                free ??= voice;
                continue;
            }
            if (voice.IsLooping)
                continue;
            if (oldest is null || voice.StartTime < oldest.StartTime)
                oldest = voice;
            if (loop || voice.IsFadingOut || voice.Sound!.Clips[0] != sound.Clips[0])
                continue;
            if (Time.ExactRealNow - voice.StartTime < MinStartInterval)
                return null;
            sameCount++;
            if (oldestSame is null || voice.StartTime < oldestSame.StartTime)
                oldestSame = voice;
        }
        if (sameCount >= MaxVoicesPerSound)
            oldestSame!.IsFadingOut = true;
        return free ?? (loop ? oldest : null);
    }
}
