namespace HVT;

/// <summary>Refund for removing the reinforcements of an item.</summary>
public readonly record struct SReinforceDownRefunds(ItemData refund_ingredients, List<ItemData> refund_currency);

// Rules, costs and refunds of merging, reinforcing and leveling up. Nothing here changes the state.
public sealed partial class PlayerEquipment
{
    public bool CanMerge(EquipmentItem item) => (int)item.Rank < MAX_RANK && item.Reinforce >= item.Info.reinforce_max;

    public bool CanReinforce(EquipmentItem item) => item.Rank >= ERank.Epic && item.Reinforce < item.Info.reinforce_max;

    public bool CanMergeWith(EquipmentItem item1, EquipmentItem item2) =>
        item1.EquipGroup == item2.EquipGroup && HaveSameRankAndReinforcement(item1, item2) && CanMerge(item1) && CanMerge(item2);

    /// <summary>
    /// Whether one item can be consumed to reinforce the other. They need the same type, but not the same group as for merging.
    /// </summary>
    public bool CanReinforceWith(EquipmentItem item1, EquipmentItem item2) =>
        item1.EquipType == item2.EquipType && HaveSameRankAndReinforcement(item1, item2) && CanReinforce(item1) && CanReinforce(item2);

    public bool CanLevelUp(EquipmentItem item) => !item.IsMaxLevel && Player.Currency.HasCurrency(GetLevelUpCost(item));

    public EquipmentData? GetMergeResultItemOrNull(EquipmentItem item) => CanMerge(item)
        ? new EquipmentData(Table.Equip.Values.First(row => row.equip_group == item.EquipGroup && row.Rank == item.Rank + 1).key_number) { level = item.Level }
        : null;

    public EquipmentData? GetReinforceResultItem(EquipmentItem item) =>
        CanReinforce(item) ? new EquipmentData(item.Key) { level = item.Level, reinforce = item.Reinforce + 1 } : null;

    public EquipmentItem GetLevelDownResultItem(EquipmentItem item)
    {
        var result = new EquipmentItem(item.Key);
        result.SetReinforce(item.Reinforce);
        return result;
    }

    public EquipmentItem GetReinforceDownResultItem(EquipmentItem item) => new(item.Key);

    public List<ItemData> GetLevelUpCost(EquipmentItem item)
    {
        if (item.IsMaxLevel)
            return [];
        var row = GetLevelRow(item.Level);
        return [new(CurrencyKey.Gold, row.equip_gold), new(GetScrollKey(item.EquipType), row.equip_scroll)];
    }

    /// <summary>The refund for resetting the item to level 1: the total cost of its levels.</summary>
    public List<ItemData> GetLevelDownRefundAmount(EquipmentItem item)
    {
        var (gold, scrolls) = (0L, 0L);
        foreach (var row in Table.Level.Values)
            if (row.equip_level >= 1 && row.equip_level < item.Level)
                (gold, scrolls) = (gold + row.equip_gold, scrolls + row.equip_scroll);
        var refund = new List<ItemData> { new(CurrencyKey.Gold, gold), new(GetScrollKey(item.EquipType), scrolls) };
        refund.RemoveAll(static item => item.amount < 1);
        return refund;
    }

    public SReinforceDownRefunds GetReinforceDownRefund(EquipmentItem item) =>
        new(new ItemData(item.Key, (1L << item.Reinforce) - 1, EItemType.Equip), GetLevelDownRefundAmount(item));

    /// <summary>Currency key of the scrolls that level up this equipment type; -1 if there are none.</summary>
    public static int GetScrollKey(EEquipType type) => type switch
    {
        EEquipType.weapon => CurrencyKey.WeaponScroll,
        EEquipType.necklet => CurrencyKey.NeckletScroll,
        EEquipType.glove => CurrencyKey.GloveScroll,
        EEquipType.armor => CurrencyKey.ArmorScroll,
        EEquipType.belt => CurrencyKey.BeltScroll,
        EEquipType.shoes => CurrencyKey.ShoesScroll,
        _ => -1,
    };

    /// <summary>The table row with the cost of the level-up from <paramref name="level"/> to the next level.</summary>
    internal static LevelInfo GetLevelRow(int level) => Table.Level.Values.First(row => row.equip_level == level);

    private static bool HaveSameRankAndReinforcement(EquipmentItem item1, EquipmentItem item2) => item1.Rank == item2.Rank && item1.Reinforce == item2.Reinforce;
}
