namespace HVT;

public sealed class QelChangeDetector : ChangeDetector
{
    /// <summary>
    /// The amount of premium currency that the server is known to have. If the player's amount differs, the next save sends the
    /// difference.
    /// </summary>
    public long ServerMoneySnapShot { get; internal set; }

    public override void TakeSnapShot()
    {
        base.TakeSnapShot();
        ServerMoneySnapShot = ((QelDbContext)dependencies.DbContext).ServerMoney;
    }
}
