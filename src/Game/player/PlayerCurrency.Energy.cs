namespace HVT;

// Energy recharges over time, up to a maximum. Rewards can raise it above this maximum.
public sealed partial class PlayerCurrency
{
    [KeyOf<ProductInfo>] public const int AD_PRODUCT_KEY = 264021;
    [KeyOf<ProductInfo>] public const int GEM_PRODUCT_KEY = 264022;

    private static CommonData Common => Player.DbContext.Common.Entity;

    public DateTime GetNextEnergyRechargeTime() => GetLastEnergyChargeTime().AddSeconds(Table.Const.energy_charge_time);

    public DateTime GetLastEnergyChargeTime() => Common.energy_lasttime;

    /// <summary>Adds the energy that has recharged since <paramref name="last"/>. Returns false if none has recharged.</summary>
    private bool RechargeEnergy(DateTime last, DateTime now)
    {
        var (rules, amount) = (Table.Const, Get(CurrencyKey.Energy));
        if (amount >= rules.energy_charge_max)
            return false;
        PlayerTime.ClampToNow(ref Common.energy_lasttime);
        var charged = rules.energy_charge_amount * (long)((now - last).TotalSeconds / rules.energy_charge_time);
        if (charged < 1)
            return false;
        if (amount + charged >= rules.energy_charge_max)
        {
            charged = rules.energy_charge_max - amount;
            Common.energy_lasttime = ServerTime.UtcNow;
        }
        else
            Common.energy_lasttime = last.AddSeconds(rules.energy_charge_time * charged); // the remaining seconds count toward the next recharge
        Add_Internal(CurrencyKey.Energy, charged);
        return true;
    }

    private void StartEnergyRechargeTimer() => Player.RunEverySecond(() =>
    {
        if (!RechargeEnergy(GetLastEnergyChargeTime(), ServerTime.UtcNow))
            return;
        Notify_CurrencyChanged();
        Player.DbContext.SaveChanges(false).Forget();
    });

    private static void OnEnergySpent(long left, long spent)
    {
        var missing = Table.Const.energy_charge_max - left;
        if (missing <= 0)
            return;
        if (missing - spent <= 0)
            Common.energy_lasttime = ServerTime.UtcNow; // energy was full until now, so the recharge starts now
        NotificationManager_HVT.Instance.SendNotification(
            LocalizationManager.GetLocalizedString("outgame_common_push_energy_title"),
            LocalizationManager.GetLocalizedString("outgame_common_push_energy_content"),
            ServerTime.Now.AddSeconds(Table.Const.energy_charge_time * missing),
            NotificationManager_HVT.GetLocalPushId(ENotificationContent.Energy, 0));
    }
}
