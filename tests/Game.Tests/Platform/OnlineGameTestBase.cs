using Emberwatch.Game.Tests.Accounts;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>Base class that runs the whole game with a real game server.</summary>
public abstract class OnlineGameTestBase : ServiceTestBase
{
    protected OnlineGameTestBase(TimeProvider? clock = null) : base(clock)
    {
        GameContent.LoadTables();
        ServerManager.Server = new PlayerServer();
        RestartGame();
    }

    /// <summary>Restarts the game and logs in.</summary>
    protected void RestartGame()
    {
        GameProcess.Start();
        Finish(GameManager.Instance.Initialize());
        Assert.True(GameManager.Instance.IsInitialized);
        AddSecrets(QelHelper.firebaseCustomToken, QelHelper.firebaseIdToken, TransferPassword.Current);
    }

    /// <summary>Makes one of the next platform calls fail, before or after the platform has handled it.</summary>
    /// <returns>The index of that call.</returns>
    protected int FailRandomCall(Random random, int callCount)
    {
        var (failingIndex, index) = (random.Next(callCount), 0);
        PlatformFailure = _ => index++ != failingIndex ? null : random.Next(2) == 0 ? Server.Platform.SimulatedFailure.Disconnection : Server.Platform.SimulatedFailure.LostResponse;
        return failingIndex;
    }
}
