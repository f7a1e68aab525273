using Emberwatch.Engine;
using HVT;

namespace Benchmarks;

/// <summary>What every measurement of the game starts from.</summary>
internal static class Fresh
{
    private static PlayerFolder? s_folder;

    /// <summary>The game's content, an empty world and a player who has never been here.</summary>
    public static void Begin()
    {
        if (!Assets.IsMounted && !Assets.Mount())
            throw new InvalidOperationException("Build the game first: its content is missing.");
        End();
        s_folder = new PlayerFolder();
        HeadlessHost.Begin();
    }

    public static void End()
    {
        s_folder?.Dispose();
        s_folder = null;
    }

    /// <summary>The same with the services, for whoever signs in. An earlier measurement may have been somebody else's game.</summary>
    public static void BeginWithServices()
    {
        Log.Sink = static (_, _, _) => { };
        GameManager.Instance.End();
        Begin();
        QelHelper.Reload(); // nobody is signed in on this new machine
        LocalServices.Begin();
    }

    public static void EndWithServices()
    {
        GameManager.Instance.End();
        HeadlessHost.Finish(LocalServices.StopAsync());
        End();
    }
}
