using Emberwatch.Engine;
using Emberwatch.Game.Tests.Battle;
using Qel.Common.Network;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>A phone on which the whole game runs, with a real game server.</summary>
public abstract class PlayedPhone : Phone
{
    protected PlayedPhone()
    {
        Tables.Load();
        ServerManager.Server = new PlayerServer();
        Play();
    }

    public override void Dispose()
    {
        Player.Leave();
        GameManager.DestroyInstance();
        base.Dispose();
    }

    /// <summary>As when the program is opened again.</summary>
    protected void Play()
    {
        HeadlessHost.Begin();
        Preferences.Reload();
        QelHelper.Reload();
        GameManager.DestroyInstance();
        Finish(GameManager.Instance.Initialize());
        Assert.True(GameManager.Instance.IsInitialized);
        Know(QelHelper.firebaseCustomToken, QelHelper.firebaseIdToken, TransferPassword.Current);
        Settle();
    }

    /// <summary>Lets the last call end: a process that goes on as another one would wait for it for ever.</summary>
    protected static void Settle()
    {
        Finish(Player.DbContext.SaveChanges(false));
        Finish(Api.System.CheckAsync("", ""));
    }
}
