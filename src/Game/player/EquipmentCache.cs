namespace HVT;

/// <summary>An equipment item that the player owns, equipped or in the inventory.</summary>
public sealed class EquipmentCache
{
    private readonly EquipmentData _data;

    public EquipmentCache(EquipmentData data)
    {
        _data = data;
        Equipment = new EquipmentItem(data.key, data.level, data.reinforce) { UID = data.uid };
    }

    public EquipmentItem Equipment { get; }
    public EquipmentData Data => _data;
    public EquipInfo Info => Equipment.Info;
    public int Key => _data.key;
    public int Level => _data.level;
    public int Reinforce => _data.reinforce;
    public long UID => _data.uid;
    public bool IsEquipped => _data.equipped;
    public bool IsMaxLevel => Equipment.IsMaxLevel;
    public int MaxLevel => Equipment.MaxLevel;
    public EEquipType EquipType => Equipment.EquipType;
    public ERank Rank => Equipment.Rank;

    public async Task SendRequest_EquipItem()
    {
        EquipItem_Internal();
        await Player.DbContext.SaveChanges(false);
        Player.Equipment.OnChanged();
    }

    public async Task SendRequest_UnequipItem()
    {
        UnequipItem_Internal();
        await Player.DbContext.SaveChanges(false);
        Player.Equipment.OnChanged();
    }

    public void EquipItem_Internal()
    {
        Player.Equipment.GetEquippedCacheOrNull(EquipType)?.UnequipItem_Internal();
        _data.equipped = true;
        Player.Equipment.EquippedItems.Add(this);
        Player.Equipment.Inventory.Remove(this);
    }

    public void UnequipItem_Internal()
    {
        _data.equipped = false;
        Player.Equipment.EquippedItems.Remove(this);
        Player.Equipment.Inventory.Add(this);
    }

    public Task<bool> SendRequest_LevelUp()
    {
        if (IsMaxLevel)
            return FailWith(EPlayerError._MaxLevel);
        var (scroll, cost) = (PlayerEquipment.GetScrollKey(EquipType), PlayerEquipment.GetLevelRow(Level));
        if (!Player.Currency.HasCurrency(scroll, cost.equip_scroll))
            return FailWith(EPlayerError._ShortScroll);
        if (!Player.Currency.HasCurrency(CurrencyKey.Gold, cost.equip_gold))
            return FailWith(EPlayerError._ShortGold);
        return LevelUp(1, scroll, cost.equip_scroll, cost.equip_gold);
    }

    /// <summary>Levels up the item as far as the player can afford it.</summary>
    public Task<bool> SendRequest_LevelUpAll()
    {
        if (IsMaxLevel)
            return FailWith(EPlayerError._MaxLevel);
        var scroll = PlayerEquipment.GetScrollKey(EquipType);
        var (scrolls, gold) = (Player.Currency.Get(scroll), Player.Currency.Get(CurrencyKey.Gold));
        var (count, scrollCost, goldCost) = (0, 0L, 0L);
        while (Level + count < MaxLevel)
        {
            var cost = PlayerEquipment.GetLevelRow(Level + count);
            if (scrollCost + cost.equip_scroll > scrolls || goldCost + cost.equip_gold > gold)
                break;
            (count, scrollCost, goldCost) = (count + 1, scrollCost + cost.equip_scroll, goldCost + cost.equip_gold);
        }
        return count == 0 ? FailWith(EPlayerError._ShortCurrency) : LevelUp(count, scroll, scrollCost, goldCost);
    }

    /// <summary>Resets the item to level 1 and refunds the cost of all its levels.</summary>
    public async Task<List<ItemData>> SendRequest_LevelDown()
    {
        var refund = Player.Equipment.GetLevelDownRefundAmount(Equipment);
        Player.Currency.Add(refund);
        _data.level = 1;
        Equipment.SetLevel(1);
        await Player.DbContext.SaveChanges(false);
        if (IsEquipped)
            Player.Equipment.OnEquipmentChanged();
        else
            Player.Equipment.OnInventoryChanged();
        return refund;
    }

    /// <summary>Removes all reinforcements and levels. Refunds the items and currencies spent on them.</summary>
    public async Task<SReinforceDownRefunds> SendRequest_ReinforceDown()
    {
        var refunds = Player.Equipment.GetReinforceDownRefund(Equipment);
        Player.Equipment.AddItemsToInventory_Internal([.. Enumerable.Range(0, (int)refunds.refund_ingredients.amount).Select(_ => new EquipmentData(Key))]);
        Player.Currency.Add(refunds.refund_currency);
        (_data.reinforce, _data.level) = (0, 1);
        Equipment.SetReinforce(0);
        Equipment.SetLevel(1);
        if (IsEquipped)
            Player.Equipment.OnEquipmentChanged();
        Player.Equipment.OnInventoryChanged();
        await Player.DbContext.SaveChanges(false);
        return refunds;
    }

    private async Task<bool> LevelUp(int count, int scroll, long scrollCost, long gold)
    {
        Player.Currency.TryConsume(scroll, scrollCost);
        Player.Currency.TryConsume(CurrencyKey.Gold, gold);
        _data.level += count;
        Equipment.SetLevel(Level);
        HandleLevelUpQuestCondition(count);
        await Player.DbContext.SaveChanges(false);
        Player.Equipment.OnChanged();
        return true;
    }

    private void HandleLevelUpQuestCondition(int levelCount)
    {
        QuestProgress.Add(EQuestConditionType.levelup_acc, levelCount);
        var common = Player.DbContext.Common.Entity;
        if (common.highest_equip_level >= Level)
            return;
        common.highest_equip_level = Level;
        QuestProgress.Set(EQuestConditionType.achieve_equip_level, Level);
    }

    private static Task<bool> FailWith(EPlayerError error) => Task.FromResult(Player.FailWith(error));
}
