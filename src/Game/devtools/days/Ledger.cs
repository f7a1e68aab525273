namespace HVT;

/// <summary>Records which currencies a simulated player earns and spends, by activity.</summary>
internal sealed class Ledger
{
    private readonly Dictionary<string, Dictionary<string, long>> _amountsByActivity = [];

    public async Task<T> Record<T>(string activity, Func<Task<T>> action)
    {
        var previousBalances = GetBalances();
        var result = await action();
        if (!_amountsByActivity.TryGetValue(activity, out var amounts))
            _amountsByActivity[activity] = amounts = [];
        foreach (var (currency, amount) in GetBalances())
            amounts[currency] = amounts.GetValueOrDefault(currency) + amount - previousBalances[currency];
        return result;
    }

    public Task Record(string activity, Func<Task> action) => Record(activity, async () =>
    {
        await action();
        return true;
    });

    public long GetIncome(string currency) => _amountsByActivity.Values.Sum(amounts => Math.Max(0, amounts.GetValueOrDefault(currency)));

    /// <summary>Prints the balance of each currency, and its income and expenses per day. Then resets the records.</summary>
    public void PrintAndReset(int days)
    {
        foreach (var (currency, balance) in GetBalances())
        {
            string FormatAmounts(int sign) => string.Join(", ", _amountsByActivity
                .Select(it => (Activity: it.Key, Amount: sign * it.Value.GetValueOrDefault(currency) / (float)days))
                .Where(static it => it.Amount > 0).OrderByDescending(static it => it.Amount).Select(static it => $"{it.Activity} {it.Amount:#,0.#}"));
            if (FormatAmounts(1) + FormatAmounts(-1) is not "")
                Console.WriteLine($"    {currency,-14} {balance,7:N0} left, {GetIncome(currency) / (float)days,8:N1} a day: {FormatAmounts(1)}; spent: {FormatAmounts(-1)}");
        }
        _amountsByActivity.Clear();
    }

    private static Dictionary<string, long> GetBalances()
    {
        var balances = new Dictionary<string, long>();
        foreach (var row in Table.Currency.Values)
        {
            var name = row.sub_type switch
            {
                ECurrencySubType.Scroll => "scrolls",
                ECurrencySubType.relic => "relics",
                ECurrencySubType.character => "tokens",
                _ => row.resource_icon["Currency.".Length..],
            };
            balances[name] = balances.GetValueOrDefault(name) + Player.Currency.Get(row.key_number);
        }
        foreach (var rank in Enum.GetValues<ERank>())
            balances[$"gear of rank {(int)rank}"] = Player.Equipment.Inventory.Count(it => it.Rank == rank);
        return balances;
    }
}
