using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Raylib_cs;

namespace Emberwatch.Engine;

/// <summary>Plays the mixed sound on the system's audio device. Without a device, the game runs silently.</summary>
internal static unsafe class AudioDevice
{
    // 23 ms of latency: low enough for the sound of a hit to match its visual effect.
    private const int BufferFrames = 1024;

    /// <summary>
    /// If the audio device hasn't requested samples for this many seconds, it is reopened. Each attempt doubles the delay, up to
    /// the maximum. The minimum must be longer than raylib takes to switch to headphones by itself.
    /// </summary>
    private const float MinReopenDelay = 6, MaxReopenDelay = 60;

    private static Task s_openTask = Task.CompletedTask;
    private static AudioStream s_stream;
    private static volatile bool s_hasRequestedSamples;
    private static float s_silentSeconds, s_reopenDelay = MinReopenDelay;

    /// <summary>Opens the audio device in the background, because that is slow on some systems and would delay the first frame.</summary>
    public static void Open()
    {
        s_openTask = Task.Run(Start);
        GameLoop.AddCallback(FramePhase.End, ReopenIfSilent);
    }

    /// <summary>Closes the audio device. Waits for two seconds at most, because a broken sound system may never respond.</summary>
    public static void Close() => s_openTask.ContinueWith(static _ => Stop(), TaskScheduler.Default).Wait(TimeSpan.FromSeconds(2));

    /// <summary>
    /// Reopens the audio device if it no longer requests samples. This happens after Windows has slept, or when the last device is
    /// unplugged. Raylib neither reports it nor recovers from it.
    /// </summary>
    private static void ReopenIfSilent()
    {
        if (s_hasRequestedSamples)
            (s_silentSeconds, s_reopenDelay) = (0, MinReopenDelay);
        s_hasRequestedSamples = false;
        if (!s_openTask.IsCompleted || (s_silentSeconds += Time.RealDelta) < s_reopenDelay)
            return;
        (s_silentSeconds, s_reopenDelay) = (0, MathF.Min(s_reopenDelay * 2, MaxReopenDelay));
        s_openTask = Task.Run(static () =>
        {
            Stop();
            SilenceAlsa();
            Start();
        });
    }

    private static void Stop()
    {
        if (!AudioPlayer.HasDevice)
            return;
        AudioPlayer.HasDevice = false;
        Raylib.UnloadAudioStream(s_stream);
        Raylib.CloseAudioDevice();
    }

    private static void Start()
    {
        if (HasSoundSystem())
            Raylib.InitAudioDevice();
        if (!Raylib.IsAudioDeviceReady())
            return;
        Raylib.SetAudioStreamBufferSizeDefault(BufferFrames);
        s_stream = Raylib.LoadAudioStream(AudioPlayer.SampleRate, 32, 2);
        Raylib.SetAudioStreamCallback(s_stream, &FillBuffer);
        Raylib.PlayAudioStream(s_stream);
        AudioPlayer.HasDevice = true;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void FillBuffer(void* buffer, uint frames)
    {
        s_hasRequestedSamples = true;
        var stereo = new Span<float>(buffer, (int)frames * 2);
        try
        {
            AudioPlayer.Mix(stereo);
        }
        catch (Exception error) // the caller is native code, which can't handle exceptions
        {
            stereo.Clear();
            MainThread.Post(() => Log.Error("Audio", error));
        }
    }

    /// <summary>Silences ALSA, which would otherwise print the same errors at each attempt to open a device.</summary>
    private static void SilenceAlsa()
    {
        if (NativeLibrary.TryLoad("libasound.so.2", out var alsa) && NativeLibrary.TryGetExport(alsa, "snd_lib_error_set_handler", out var setHandler))
            ((delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<void>, int>)setHandler)(&IgnoreAlsaError);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void IgnoreAlsaError() { }

    /// <summary>
    /// Whether the machine has a sound system. Checked only on Linux, where opening a device without a sound system fills the
    /// console with errors.
    /// </summary>
    private static bool HasSoundSystem()
    {
        if (!OperatingSystem.IsLinux() || Directory.Exists("/dev/snd") || Environment.GetEnvironmentVariable("PULSE_SERVER") is not null)
            return true;
        var runtimeFolder = Environment.GetEnvironmentVariable("XDG_RUNTIME_DIR") ?? "";
        return File.Exists(Path.Combine(runtimeFolder, "pulse", "native")) || File.Exists(Path.Combine(runtimeFolder, "pipewire-0"));
    }
}
