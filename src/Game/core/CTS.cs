namespace Bramwick.Core;

/// <summary>Ends the asynchronous work of a scene when the scene changes.</summary>
public static class CTS
{
    public static CancellationTokenSource? sceneCts;

    /// <summary>For waits that must not outlive the scene. Before the first scene change nothing cancels it.</summary>
    public static CancellationToken Token => sceneCts?.Token ?? default;

    public static void RefreshSceneCts()
    {
        var old = sceneCts;
        sceneCts = new CancellationTokenSource();
        old?.Cancel();
        old?.Dispose();
    }
}
