using Emberwatch.Engine;
using HVT;

namespace Benchmarks;

internal static class BenchmarkSetup
{
    private static TemporaryPlayerFolder? s_folder;

    /// <summary>Loads the content and starts a headless game with an empty scene and a new player.</summary>
    public static void Start()
    {
        if (!Assets.IsMounted && !Assets.Mount())
            throw new InvalidOperationException("Build the game first: its content is missing.");
        End();
        s_folder = new TemporaryPlayerFolder();
        HeadlessHost.Reset();
    }

    public static void End()
    {
        s_folder?.Dispose();
        s_folder = null;
    }

    /// <summary>Ends the game of the previous benchmark, then starts a new one with the local services.</summary>
    public static void StartWithServices()
    {
        Log.Sink = static (_, _, _) => { };
        GameManager.Instance.End();
        Start();
        QelHelper.Reload(); // clears the sign-in of the previous benchmark
        LocalServices.StartInBackground();
    }

    public static void EndWithServices()
    {
        GameManager.Instance.End();
        HeadlessHost.RunUntilCompleted(LocalServices.StopAsync());
        End();
    }
}
