namespace HVT;

public enum EItemType
{
    None = 0,
    Currency = 1,
    Equip = 2,
    Ingame = 3,
    Etc = 4,
    Relic = 5,
}

/// <summary>Rarity of items, equipment and currencies.</summary>
public enum ERank
{
    Normal = 1,
    Good = 2,
    Rare = 3,
    Epic = 4,
    Legend = 5,
}

/// <summary>An amount of an item or currency, as a reward or as a price.</summary>
public struct ItemData(int key, long amount, EItemType type)
{
    public int key = key;
    public long amount = amount;
    public EItemType type = type;

    public ItemData(int key, long amount) : this(key, amount, EItemType.Currency) { }

    public ItemData(ItemInfo info) : this(info.item_key_number, info.item_amount, info.item_type) { }

    public readonly ERank GetRank() => type switch
    {
        EItemType.Currency => (ERank)Table.Currency[key].rank,
        EItemType.Equip => Table.Equip[key].Rank,
        _ => ERank.Normal,
    };
}

public static class ItemDataExtension
{
    private static readonly Dictionary<int, ItemData> _tempDictionary = [];
    private static readonly List<ItemData> _tempMergedList = [];

    /// <summary>
    /// Merges entries with the same key and adds up their amounts. Types aren't compared: a merged entry has the type
    /// of its first item. Equipment is listed first and never merged.
    /// </summary>
    public static void Merge(this List<ItemData> items)
    {
        if (items.Count < 2)
            return;
        _tempDictionary.Clear();
        _tempMergedList.Clear();
        foreach (var item in items)
        {
            if (item.type == EItemType.Equip)
                _tempMergedList.Add(item);
            else if (_tempDictionary.TryGetValue(item.key, out var sum))
                _tempDictionary[item.key] = new ItemData(sum.key, sum.amount + item.amount, sum.type);
            else
                _tempDictionary.Add(item.key, item);
        }
        // This keeps the original order of the items: a dictionary keeps it if nothing was removed.
        foreach (var item in _tempDictionary.Values)
            _tempMergedList.Add(item);
        items.Clear();
        items.AddRange(_tempMergedList);
    }
}
