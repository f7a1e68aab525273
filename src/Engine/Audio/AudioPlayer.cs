namespace Emberwatch.Engine;

/// <summary>
/// Mixes all playing sounds into one stream, which the audio device requests on its own thread. Without a device, sounds
/// advance silently, so that code waiting for the end of a sound continues.
/// </summary>
public static class AudioPlayer
{
    public const int Rate = 44100;

    private const int Voices = 64;

    /// <summary>Maximum number of voices that play the same sound, for example when a skill hits forty monsters at once.</summary>
    private const int VoicesOfSound = 4;

    // Min. seconds between two starts of the same sound. Closer together, they would only be heard as one loud sound.
    private const double Apart = 0.03;

    private static readonly Lock s_lock = new();
    private static readonly Voice[] s_voices = new Voice[Voices];
    private static float s_limit = 1;

    static AudioPlayer()
    {
        for (var i = 0; i < Voices; i++)
            s_voices[i] = new Voice();
        Loop.On(Phase.End, static () =>
        {
            if (!HasDevice)
                RunOn(Time.RealDelta);
        });
    }

    /// <summary>Master volume, 0 to 1.</summary>
    public static float Volume { get; set; } = 1;

    /// <summary>Whether the window is minimized. The game is paused and muted meanwhile.</summary>
    internal static bool IsAway { get; set; }

    /// <summary>Whether there is an audio device that requests the stream.</summary>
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
        var most = peak > 32000 ? 32000 / peak : 1;
        var loudness = MathF.Min(s_limit, most);
        s_limit = IsAway ? 0 : MathF.Min(s_limit + 0.02f, most);
        var change = 2 * (s_limit - loudness) / stereo.Length;
        for (var i = 0; i < stereo.Length; i += 2, loudness += change)
        {
            stereo[i] *= loudness * Volume / 32768;
            stereo[i + 1] *= loudness * Volume / 32768;
        }
    }

    private static void RunOn(double seconds)
    {
        lock (s_lock)
            foreach (var voice in s_voices)
                if (voice.Owner is not null && !voice.Skip(seconds))
                    voice.Free();
    }

    internal static void Start(AudioSource owner, SoundData sound, bool main, bool loop, float gain, float delay)
    {
        sound = Clips.Choose(sound);
        sound.Prepare(); // decode outside the lock, which the audio thread needs too
        lock (s_lock)
        {
            if (FindRoom(sound, loop) is not { } voice)
                return;
            voice.Begin(sound);
            (voice.Owner, voice.IsMain, voice.Loop, voice.Pitch) = (owner, main, loop, owner.Pitch);
            (voice.OwnGain, voice.Gain) = (gain, gain * owner.Volume);
            (voice.Delay, voice.Started) = (delay, Time.ExactReal);
        }
    }

    internal static void ForEach(AudioSource owner, Action<Voice, AudioSource> change)
    {
        lock (s_lock)
            foreach (var voice in s_voices)
                if (voice.Owner == owner)
                    change(voice, owner);
    }

    internal static bool IsPlaying(AudioSource owner)
    {
        foreach (var voice in s_voices)
            if (voice.Owner == owner && voice is { Playing: true, Paused: false })
                return true;
        return false;
    }

    /// <summary>Returns a free voice, or null to skip the sound. If too many play the same sound, the oldest fades out.</summary>
    private static Voice? FindRoom(SoundData sound, bool loop)
    {
        Voice? free = null, oldest = null, oldestSame = null;
        var same = 0;
        foreach (var voice in s_voices)
        {
            if (voice.Owner is null)
            {
                free ??= voice;
                continue;
            }
            if (voice.Loop)
                continue;
            if (oldest is null || voice.Started < oldest.Started)
                oldest = voice;
            if (loop || voice.Ending || voice.Sound!.Clips[0] != sound.Clips[0])
                continue;
            if (Time.ExactReal - voice.Started < Apart)
                return null;
            same++;
            if (oldestSame is null || voice.Started < oldestSame.Started)
                oldestSame = voice;
        }
        if (same >= VoicesOfSound)
            oldestSame!.Ending = true;
        return free ?? (loop ? oldest : null);
    }
}
