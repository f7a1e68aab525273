using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using Raylib_cs;
using Lib = Raylib_cs.Raylib;

namespace Emberwatch.Engine;

/// <summary>Hands the mixed stream to the system's sound device. Where there is none the game is silent and plays on.</summary>
internal static unsafe class AudioDevice
{
    // 23 ms: short enough for a hit to fall together with its flash.
    private const int BufferFrames = 1024;

    /// <summary>Seconds that nobody fetches the stream. The library itself changes to headphones sooner.</summary>
    private const float Patience = 6, LongestPatience = 60;

    private static Task s_opened = Task.CompletedTask;
    private static AudioStream s_stream;
    private static volatile bool s_fetched;
    private static float s_unheard, s_patience = Patience;

    /// <summary>Some systems take a while, so the first picture does not wait for it.</summary>
    public static void Open()
    {
        s_opened = Task.Run(Start);
        Loop.On(Phase.End, Watch);
    }

    /// <summary>A sound system that has broken down never lets go of us: the window doesn't wait for it.</summary>
    public static void Close() => s_opened.ContinueWith(static _ => Stop(), TaskScheduler.Default).Wait(TimeSpan.FromSeconds(2));

    /// <summary>
    /// After Windows has slept, or without its last device, the library falls silent for good and doesn't say so. Then the device
    /// is opened anew, and where there is none, looked for less and less often.
    /// </summary>
    private static void Watch()
    {
        if (s_fetched)
            (s_unheard, s_patience) = (0, Patience);
        s_fetched = false;
        if (!s_opened.IsCompleted || (s_unheard += Time.RealDelta) < s_patience)
            return;
        (s_unheard, s_patience) = (0, MathF.Min(s_patience * 2, LongestPatience));
        s_opened = Task.Run(static () =>
        {
            Stop();
            HushAlsa();
            Start();
        });
    }

    private static void Stop()
    {
        if (!AudioPlayer.HasDevice)
            return;
        AudioPlayer.HasDevice = false;
        Lib.UnloadAudioStream(s_stream);
        Lib.CloseAudioDevice();
    }

    private static void Start()
    {
        if (HasSoundSystem())
            Lib.InitAudioDevice();
        if (!Lib.IsAudioDeviceReady())
            return;
        Lib.SetAudioStreamBufferSizeDefault(BufferFrames);
        s_stream = Lib.LoadAudioStream(AudioPlayer.Rate, 32, 2);
        Lib.SetAudioStreamCallback(s_stream, &Fill);
        Lib.PlayAudioStream(s_stream);
        AudioPlayer.HasDevice = true;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Fill(void* buffer, uint frames)
    {
        s_fetched = true;
        var stereo = new Span<float>(buffer, (int)frames * 2);
        try
        {
            AudioPlayer.Mix(stereo);
        }
        catch (Exception error) // nobody above here could catch it
        {
            stereo.Clear();
            MainThread.Post(() => Log.Error("Audio", error));
        }
    }

    /// <summary>Linux's sound library fills the console each time that it finds no device; once is enough.</summary>
    private static void HushAlsa()
    {
        if (NativeLibrary.TryLoad("libasound.so.2", out var alsa) && NativeLibrary.TryGetExport(alsa, "snd_lib_error_set_handler", out var setHandler))
            ((delegate* unmanaged[Cdecl]<delegate* unmanaged[Cdecl]<void>, int>)setHandler)(&Ignore);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void Ignore() { }

    /// <summary>On a Linux without any, the search for a device would fill the console with complaints.</summary>
    private static bool HasSoundSystem()
    {
        if (!OperatingSystem.IsLinux() || Directory.Exists("/dev/snd") || Environment.GetEnvironmentVariable("PULSE_SERVER") is not null)
            return true;
        var session = Environment.GetEnvironmentVariable("XDG_RUNTIME_DIR") ?? "";
        return File.Exists(Path.Combine(session, "pulse", "native")) || File.Exists(Path.Combine(session, "pipewire-0"));
    }
}
