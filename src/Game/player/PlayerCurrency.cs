namespace HVT;

/// <summary>
/// The player's currencies. Callers must save after a change. Account XP and relics can be added like currencies,
/// but are stored elsewhere.
/// </summary>
public sealed partial class PlayerCurrency
{
    private ProductCache? _energyProduct_Ad;
    private ProductCache? _energyProduct_Gem;

    public ProductCache EnergyProduct_Ad => _energyProduct_Ad ??= Player.Shop.GetProductCache(AD_PRODUCT_KEY);

    public ProductCache EnergyProduct_Gem => _energyProduct_Gem ??= Player.Shop.GetProductCache(GEM_PRODUCT_KEY);

    private static DbSet<CurrencyData> Records => Player.DbContext.Currency;

    public long Get(int key) => Records.TryGetValue(key, out var record) ? record.amount : 0;

    public bool HasCurrency(int key, long amount) => Get(key) >= amount;

    public bool HasCurrency(ItemData cost) => HasCurrency(cost.key, cost.amount);

    /// <summary>Whether the player can afford each of the costs. Entries in the same currency are not added up.</summary>
    public bool HasCurrency(List<ItemData> costs) => costs.TrueForAll(HasCurrency);

    public void Add(params ItemData[] items) => Add(items.ToList());

    [System.Runtime.CompilerServices.OverloadResolutionPriority(1)]
    public void Add(List<ItemData> items)
    {
        foreach (var item in items)
            if (item.amount != 0)
                Add_Internal(item.key, item.amount);
        Notify_CurrencyChanged();
    }

    public void Consume(ItemData cost) => Consume([cost]);

    /// <summary>
    /// Pays the costs without checking whether the player can afford them. Call <see cref="HasCurrency(List{ItemData})"/> before.
    /// </summary>
    public void Consume(List<ItemData> costs)
    {
        foreach (var cost in costs)
            Consume_Internal(cost.key, cost.amount);
        Notify_CurrencyChanged();
    }

    public bool TryConsume(int key, long amount)
    {
        if (amount == 0)
            return true;
        if (!HasCurrency(key, amount))
            return false;
        Consume_Internal(key, amount);
        Notify_CurrencyChanged();
        return true;
    }

    /// <summary>Sets the amount without raising an event or starting the energy recharge.</summary>
    public void Set(int key, long amount) => GetOrCreateRecord(key).amount = amount;

    /// <summary>All currencies that the player has, except those that are missing in the table.</summary>
    public List<ItemData> GetAllCurrency() =>
        [.. Records.Values.Where(static record => record.amount >= 1 && Table.Currency.ContainsKey(record.key)).Select(static record => new ItemData(record.key, record.amount))];

    /// <summary>Replaces random scrolls with scrolls of random equipment types, and merges equal rewards.</summary>
    public List<ItemData> RollRandomScroll(List<ItemData> rewards)
    {
        var rolled = new List<ItemData>();
        foreach (var reward in rewards)
            if (reward.key != CurrencyKey.RandomScroll)
                rolled.Add(reward);
            else
                for (var left = reward.amount; left >= 1; left--)
                    rolled.Add(new ItemData(RollRandomScroll(), 1));
        rolled.Merge();
        return rolled;
    }

    public int RollRandomScroll() =>
        Table.Currency.Values.Where(static row => row.sub_type == ECurrencySubType.Scroll).ToList().SelectRandom()!.key_number;

    public void UpdateAlert() { } // currencies have no notification dot

    public void Notify_CurrencyChanged() => UiEvents.Raise(UiEvent.UpdateCurrency);

    public void Init()
    {
        RechargeEnergy(GetLastEnergyChargeTime(), ServerTime.UtcNow);
        StartEnergyRechargeTimer();
        Player.Time.RegisterDayListener(EChangeTimeType.Day, OnDayChanged);
    }

    public Task<bool> SendRequest_BuyEnergy_Ad() => BuyEnergy(EnergyProduct_Ad);

    public Task<bool> SendRequest_BuyEnergy_Gem() => BuyEnergy(EnergyProduct_Gem);

    private async Task<bool> BuyEnergy(ProductCache product)
    {
        if (!await product.SendRequest_TryPurchase(onPaid: static () => QuestProgress.Add(EQuestConditionType.acquire_energy)))
            return false;
        Notify_CurrencyChanged();
        return true;
    }

    private static CurrencyData GetOrCreateRecord(int key)
    {
        if (!Records.TryGetValue(key, out var record))
            Records.Add(record = new CurrencyData(key, 0));
        return record;
    }

    private static void Add_Internal(int key, long amount)
    {
        switch (Table.Currency[key].sub_type)
        {
            case ECurrencySubType.xp:
                Player.OutgamePlayer.AddExp(amount);
                break;
            case ECurrencySubType.relic:
                Player.Camp_Research.AddRelicItems(key, amount);
                break;
            default:
                GetOrCreateRecord(key).amount += amount;
                break;
        }
    }

    private void Consume_Internal(int key, long amount)
    {
        if (amount <= 0)
            return;
        var record = Records[key];
        record.amount -= amount;
        if (key == CurrencyKey.Energy)
            OnEnergySpent(record.amount, amount);
    }

    /// <summary>Adds the daily amount to currencies with a daily recharge, up to their maximum.</summary>
    private void OnDayChanged(DateTime now)
    {
        foreach (var row in Table.Currency.Values)
            if (row.charge_type == ECurrencyChargeType.Daily && Math.Min(row.charge_max - Get(row.key_number), row.charge_amount) is >= 1 and var amount)
                Add(new ItemData(row.key_number, amount));
    }
}
