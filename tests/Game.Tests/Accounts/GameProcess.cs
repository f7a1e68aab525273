using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Accounts;

/// <summary>Starts and closes the whole game, including its local services.</summary>
internal static class GameProcess
{
    public static void Start()
    {
        GameManager.Instance.End();
        HeadlessHost.Reset();
        Preferences.Reload();
        QelHelper.Reload();
        LocalServices.StartInBackground();
    }

    /// <summary>Stops the game and its services immediately, whatever they are doing.</summary>
    public static void Stop()
    {
        GameManager.Instance.End();
        HeadlessHost.Reset();
        HeadlessHost.RunUntilCompleted(LocalServices.StopAsync());
        Preferences.Flush();
    }
}
