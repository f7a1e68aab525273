namespace Qel.Network;

/// <summary>The pause before a call is sent again.</summary>
internal static class GameWait
{
    // The battle's end stops the world and then saves: a pause in game time alone would never end there.
    private const float LongestRealWait = 10;

    public static Task Seconds(float seconds, CancellationToken ct)
    {
        var (game, real) = (Time.Now + seconds, Time.RealNow + LongestRealWait);
        return Async.Until(() => Time.Now >= game || Time.RealNow >= real, ct);
    }
}
