namespace HVT;

public sealed class QelChangeDetector : ChangeDetector
{
    /// <summary>The premium currency that the server has, as far as it has told. What the device holds beyond is still to be sent.</summary>
    public long ServerMoneySnapShot { get; internal set; }

    public override void TakeSnapShot()
    {
        base.TakeSnapShot();
        ServerMoneySnapShot = ((QelDbContext)dependencies.DbContext).ServerMoney;
    }
}
