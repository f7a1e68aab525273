using Emberwatch.Game.Tests.Accounts;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>Base class that runs the whole game with a real game server.</summary>
public abstract class PlayedPhone : Phone
{
    protected PlayedPhone(TimeProvider? clock = null) : base(clock)
    {
        Project.LoadTables();
        ServerManager.Server = new PlayerServer();
        Play();
    }

    /// <summary>Restarts the game and logs in.</summary>
    protected void Play()
    {
        Machine.OpenGame();
        Finish(GameManager.Instance.Initialize());
        Assert.True(GameManager.Instance.IsInitialized);
        Know(QelHelper.firebaseCustomToken, QelHelper.firebaseIdToken, TransferPassword.Current);
    }

    /// <summary>Lets one of the next platform calls fail, before or after the platform has handled it.</summary>
    /// <returns>The index of that call.</returns>
    protected int FailOnce(Random random, int among)
    {
        var (fails, calls) = (random.Next(among), 0);
        Trouble = _ => calls++ != fails ? null : random.Next(2) == 0 ? Server.Platform.Trouble.Break : Server.Platform.Trouble.LostAnswer;
        return fails;
    }
}
