using Emberwatch.Engine;
using Emberwatch.Game.Tests.Accounts;
using Emberwatch.Game.Tests.Battle;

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

    /// <summary>As when the program is opened again.</summary>
    protected void Play()
    {
        Machine.OpenGame();
        Finish(GameManager.Instance.Initialize());
        Assert.True(GameManager.Instance.IsInitialized);
        Know(QelHelper.firebaseCustomToken, QelHelper.firebaseIdToken, TransferPassword.Current);
    }
}
