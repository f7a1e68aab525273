namespace HVT;

/// <summary>Records the income and expenses of each activity.</summary>
internal sealed class Ledger
{
    private readonly Dictionary<string, Dictionary<string, long>> _lines = [];

    public async Task<T> Note<T>(string deed, Func<Task<T>> act)
    {
        var before = Belongings();
        var result = await act();
        if (!_lines.TryGetValue(deed, out var line))
            _lines[deed] = line = [];
        foreach (var (good, amount) in Belongings())
            line[good] = line.GetValueOrDefault(good) + amount - before[good];
        return result;
    }

    public Task Note(string deed, Func<Task> act) => Note(deed, async () =>
    {
        await act();
        return true;
    });

    public long Brought(string good) => _lines.Values.Sum(line => Math.Max(0, line.GetValueOrDefault(good)));

    /// <summary>Prints the balance of each currency, and its income and expenses per day. Then starts a new record.</summary>
    public void Close(int days)
    {
        foreach (var (good, left) in Belongings())
        {
            string Of(int sign) => string.Join(", ", _lines.Select(line => (Deed: line.Key, Amount: sign * line.Value.GetValueOrDefault(good) / (float)days))
                .Where(static it => it.Amount > 0).OrderByDescending(static it => it.Amount).Select(static it => $"{it.Deed} {it.Amount:#,0.#}"));
            if (Of(1) + Of(-1) is not "")
                Console.WriteLine($"    {good,-14} {left,7:N0} left, {Brought(good) / (float)days,8:N1} a day: {Of(1)}; spent: {Of(-1)}");
        }
        _lines.Clear();
    }

    private static Dictionary<string, long> Belongings()
    {
        var all = new Dictionary<string, long>();
        foreach (var row in Table.Currency.Values)
        {
            var name = row.sub_type switch
            {
                ECurrencySubType.Scroll => "scrolls",
                ECurrencySubType.relic => "relics",
                ECurrencySubType.character => "tokens",
                _ => row.resource_icon["Currency.".Length..],
            };
            all[name] = all.GetValueOrDefault(name) + Player.Currency.Get(row.key_number);
        }
        foreach (var rank in Enum.GetValues<ERank>())
            all[$"gear of rank {(int)rank}"] = Player.Equipment.Inventory.Count(it => it.Rank == rank);
        return all;
    }
}
