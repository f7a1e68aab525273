namespace Bramwick.Core;

/// <summary>Vibrates the device, if it supports that.</summary>
public static class Vibration
{
    private const int DefaultMilliseconds = 400;

    private static CancellationTokenSource s_patternCancellation = new();

    public static void Vibrate() => Vibrate(DefaultMilliseconds);

    public static void Vibrate(long milliseconds) => Device.Vibrate((int)milliseconds);

    /// <summary>
    /// Plays a pattern of alternating pauses and vibrations, in milliseconds. Repeats it from index <paramref
    /// name="repeat"/> until canceled; -1 plays it once.
    /// </summary>
    public static void Vibrate(long[] pattern, int repeat)
    {
        s_patternCancellation.Cancel();
        s_patternCancellation = new CancellationTokenSource();
        Play(pattern, repeat, s_patternCancellation.Token).Forget();
    }

    public static void Cancel()
    {
        s_patternCancellation.Cancel();
        Device.Vibrate(0);
    }

    private static async Task Play(long[] pattern, int repeat, CancellationToken ct)
    {
        for (var i = 0; i < pattern.Length && !ct.IsCancellationRequested; i++)
        {
            if (i % 2 == 1)
                Vibrate(pattern[i]);
            await Async.RealDelay(pattern[i] * 0.001f, ct);
            if (i == pattern.Length - 1 && repeat >= 0 && repeat < pattern.Length)
                i = repeat - 1;
        }
    }
}
