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
}
