namespace HVT;

public sealed class QelChangeDetector : ChangeDetector
{
    /// <summary>
    /// The server's last known amount of premium currency. The difference to the amount on this device still has to be sent.
    /// </summary>
    public long ServerMoneySnapShot { get; internal set; }

    public override void TakeSnapShot()
    {
        base.TakeSnapShot();
        ServerMoneySnapShot = ((QelDbContext)dependencies.DbContext).ServerMoney;
    }
}
