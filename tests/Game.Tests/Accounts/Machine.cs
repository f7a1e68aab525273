using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Accounts;

/// <summary>The machine on which the whole game runs, services included: the program is opened and closed as a player does it.</summary>
internal static class Machine
{
    public static void OpenGame()
    {
        HeadlessHost.Begin();
        Preferences.Reload();
        QelHelper.Reload();
        GameManager.DestroyInstance();
    }

    public static void CloseGame()
    {
        if (GameManager.Instance.IsInitialized)
            HeadlessHost.Finish(Player.DbContext.SaveChanges(false)); // a call under way would start the services again
        Player.Leave();
        GameManager.DestroyInstance();
        HeadlessHost.Begin();
        HeadlessHost.Finish(LocalServices.StopAsync());
        Preferences.Flush();
    }
}
