namespace Bramwick.Core;

/// <summary>Cancels the asynchronous work of a scene when the scene changes.</summary>
public static class CTS
{
    public static CancellationTokenSource? sceneCts;

    /// <summary>
    /// Canceled when the current scene ends. Before the first scene change, this is a token that is never canceled.
    /// </summary>
    public static CancellationToken Token => sceneCts?.Token ?? default;

    public static void RefreshSceneCts()
    {
        var previousCts = sceneCts;
        sceneCts = new CancellationTokenSource();
        previousCts?.Cancel();
        previousCts?.Dispose();
    }
}
