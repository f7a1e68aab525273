using Emberwatch.Game.Tests.Accounts;

namespace Emberwatch.Game.Tests.Platform;

/// <summary>A phone on which the whole game runs, with a real game server.</summary>
public abstract class PlayedPhone : Phone
{
    protected PlayedPhone(TimeProvider? clock = null) : base(clock)
    {
        Project.LoadTables();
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

    /// <summary>One of the next calls to the outside services goes wrong, perhaps after its work.</summary>
    /// <returns>Which.</returns>
    protected int FailOnce(Random random, int among)
    {
        var (fails, calls) = (random.Next(among), 0);
        Trouble = _ => calls++ != fails ? null : random.Next(2) == 0 ? Server.Platform.Trouble.Break : Server.Platform.Trouble.LostAnswer;
        return fails;
    }
}
