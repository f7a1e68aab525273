namespace Qel.Network;

/// <summary>The delay before a retry.</summary>
internal static class GameWait
{
    // Upper limit in real seconds: game time stands still while the result of a battle is saved.
    private const float LongestRealWait = 10;

    public static Task Seconds(float seconds, CancellationToken ct)
    {
        var (game, real) = (Time.Now + seconds, Time.RealNow + LongestRealWait);
        return Async.Until(() => Time.Now >= game || Time.RealNow >= real, ct);
    }
}
