namespace Emberwatch.Game.Tests.Accounts;

/// <summary>Adds up what the player was granted and has paid, and compares it with the actual balance.</summary>
internal sealed class Ledger : IDisposable
{
    private readonly Dictionary<int, long> _expectedBalances = Table.Currency.Values.ToDictionary(static row => row.key_number, static row => (long)row.init_amount);

    public Ledger() => UiEventManager<UiEvent>.Instance.Register(this, UiEvent.LevelUp, levels =>
    {
        for (var level = (int)levels[0] + 1; level <= (int)levels[1]; level++)
            Record(Player.OutgamePlayer.GetLevelUpRewards(level));
    });

    /// <summary>The number of actions that granted or cost something.</summary>
    public int ActionCount { get; private set; }

    public long this[int currency] => _expectedBalances[currency];

    public void Record(List<ItemData>? items)
    {
        ActionCount += items?.Count > 0 ? 1 : 0;
        foreach (var item in items ?? [])
            if (item.type == EItemType.Currency)
                _expectedBalances[item.key] += item.amount;
    }

    public void AssertBalances() => Assert.Equal(
        _expectedBalances.Where(static it => IsTracked(it.Key) && it.Value != 0).OrderBy(static it => it.Key),
        Player.DbContext.Currency.Values.Where(static it => IsTracked(it.key) && it.amount != 0).ToDictionary(static it => it.key, static it => it.amount).OrderBy(static it => it.Key));

    public void Dispose() => UiEventManager<UiEvent>.Instance.Unregister(this);

    /// <summary>
    /// Not tracked are energy, tickets and mission points, which change over time, and XP and relics, which are stored elsewhere.
    /// </summary>
    private static bool IsTracked(int key) =>
        key is not (CurrencyKey.Energy or CurrencyKey.DailyMissionPoint or CurrencyKey.WeeklyMissionPoint)
        && Table.Currency[key] is { charge_type: ECurrencyChargeType.None, sub_type: not (ECurrencySubType.xp or ECurrencySubType.relic) };
}
