namespace HVT;

/// <summary>Decides what a drop table gives this time.</summary>
public static class ItemDropManager
{
    // Both are refilled by each roll: take what you need before the next.
    private static readonly List<ItemInfo> _cachedItemKeys = new(10);
    private static readonly List<ItemDropInfo> _cachedWeightKeys = new(10);

    /// <summary>Each independent row by its own chance, then one of all the others by weight.</summary>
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

    /// <param name="chance">In ten-thousandths.</param>
    public static bool Roll(int chance) => GlobalRandom.Range(0, 10000) < chance;
}
