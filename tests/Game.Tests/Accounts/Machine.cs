using Emberwatch.Engine;

namespace Emberwatch.Game.Tests.Accounts;

/// <summary>The machine on which the whole game runs, services included: the program is opened and closed as a player does it.</summary>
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

    /// <summary>Ends everything wherever it stands.</summary>
    public static void CloseGame()
    {
        GameManager.Instance.End();
        HeadlessHost.Begin();
        HeadlessHost.Finish(LocalServices.StopAsync());
        Preferences.Flush();
    }
}
