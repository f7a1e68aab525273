using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Accounts;

/// <summary>Starts and closes the whole game, including its local services.</summary>
internal static class Machine
{
    public static void OpenGame()
    {
        GameManager.Instance.End();
        HeadlessHost.Begin();
        Preferences.Reload();
        QelHelper.Reload();
        LocalServices.Begin();
    }

    /// <summary>Stops the game and its services immediately, whatever they are doing.</summary>
    public static void CloseGame()
    {
        GameManager.Instance.End();
        HeadlessHost.Begin();
        HeadlessHost.Finish(LocalServices.StopAsync());
        Preferences.Flush();
    }
}
