namespace HVT;

/// <summary>Rolls drop tables.</summary>
public static class ItemDropManager
{
    // Reused by every call of RollRewards: callers have to copy the result before the next call.
    private static readonly List<ItemInfo> _cachedItemKeys = new(10);
    private static readonly List<ItemDropInfo> _cachedWeightKeys = new(10);

    /// <summary>Rolls a drop table: each independent row by its own chance, then one of the other rows by weight.</summary>
    public static List<ItemInfo> RollRewards(int dropKey)
    {
        _cachedItemKeys.Clear();
        _cachedWeightKeys.Clear();
        foreach (var row in Table.ItemDrop[dropKey])
        {
            if (row.drop_type != "seperate_percent")
                _cachedWeightKeys.Add(row);
            else if (Roll(row.percent))
                _cachedItemKeys.Add(Table.Item[row.reward]);
        }
        if (_cachedWeightKeys.Count > 0 && _cachedWeightKeys.SelectWeightRandom(static row => row.percent) is { } drawn)
            _cachedItemKeys.Add(Table.Item[drawn.reward]);
        return _cachedItemKeys;
    }

    /// <param name="chance">In hundredths of a percent.</param>
    public static bool Roll(int chance) => GlobalRandom.Range(0, 10000) < chance;
}
