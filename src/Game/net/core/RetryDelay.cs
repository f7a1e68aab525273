namespace Qel.Network;

/// <summary>Waits before a failed call is retried.</summary>
internal static class RetryDelay
{
    // Max. delay in real seconds, because game time is paused while the result of a battle is saved.
    private const float MaxRealSeconds = 10;

    public static Task WaitAsync(float seconds, CancellationToken ct)
    {
        var (game, real) = (Time.Now + seconds, Time.RealNow + MaxRealSeconds);
        return Async.Until(() => Time.Now >= game || Time.RealNow >= real, ct);
    }
}
