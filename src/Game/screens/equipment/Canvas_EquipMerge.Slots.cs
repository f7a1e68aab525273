namespace HVT;

// The merge slots, and the list of items that can be put into them.
public sealed partial class Canvas_EquipMerge
{
    private IncrementalList<EquipMerge_InvSlot> _inventoryList = null!;
    private List<EquipmentItem> _listedItems = [];
    private int _matchingCount; // number of items that can be merged or reinforced; they come first in the list

    private int SlotCount => currentMergeType switch
    {
        eMergeType.Merge => MERGE_SLOT_COUNT,
        eMergeType.Reinforce => PlayerEquipment.REINFORCE_ITEM_COUNT,
        _ => 0,
    };

    public EquipmentItem? GetMergeTargetItemOrNull() => Array.Find(mergeTargetSlots, static slot => slot.Accessory is not null)?.Accessory;

    public bool IsItemOnTargetSlot(EquipmentItem item) => Array.Exists(mergeTargetSlots, slot => slot.Accessory == item);

    public bool IsTargetSlotFull() => SlotCount > 0 && mergeTargetSlots.Count(static slot => slot.Accessory is not null) == SlotCount;

    /// <summary>"Merge all" doesn't use items of rank Epic or higher.</summary>
    public List<EquipmentItem> GetMergeAllTargetItems() => mergePossibleItems.FindAll(static item => item.Rank < ERank.Epic);

    public void SetItemToMergeTargetSlot(EquipmentItem item)
    {
        if (IsTargetSlotFull())
            return;
        Array.Find(mergeTargetSlots, static slot => slot.Accessory is null)?.SetAccessory(item);
        invSlots.Items.ForEach(RefreshInventorySlot);
        if (IsTargetSlotFull())
            animDesc.Play("mergeGuideOut");
        RefreshUi_Buttons();
    }

    public void RemoveItemFromMergeTargetSlot(EquipmentItem item)
    {
        if (currentMergeType == eMergeType.None || Array.Find(mergeTargetSlots, slot => slot.Accessory == item) is not { } targetSlot)
            return;
        if (targetSlot == mergeTargetSlots[0])
        {
            SetMergeState(eMergeType.None, null);
            return;
        }
        var wasFull = IsTargetSlotFull();
        targetSlot.SetGhost(item);
        invSlots.Items.ForEach(RefreshInventorySlot);
        if (wasFull)
            animDesc.Play("mergeGuideIn");
        RefreshUi_Buttons();
    }

    /// <summary>
    /// Lists the items, starting with those that can be merged or reinforced. While an item is selected, only lists items of
    /// its type.
    /// </summary>
    public void RefreshInventory(eMergeType state, EAccSortType sortType)
    {
        var target = GetMergeTargetItemOrNull();
        var (matchingItems, otherItems) = (mergePossibleItems.ToList(), otherPossessItems.ToList());
        if (state != eMergeType.None)
        {
            var itemsOfSameType = matchingItems.Concat(otherItems).Where(item => item.EquipType == target!.EquipType).ToLookup(item => IsMatching(item, target, state));
            (matchingItems, otherItems) = (itemsOfSameType[true].ToList(), itemsOfSameType[false].ToList());
        }
        Player.Equipment.SortItems(matchingItems, sortType);
        Player.Equipment.SortItems(otherItems, sortType);
        (_matchingCount, _listedItems) = (matchingItems.Count, [.. matchingItems, .. otherItems]);
        objEmpty.SetActive(_listedItems.Count == 0);
        _inventoryList.Show(_listedItems.Count);
        textSort.Value = EquipmentSortOrder.Name;
    }

    private void SetupInventorySlot(EquipMerge_InvSlot inventorySlot, int index)
    {
        inventorySlot.SetAccessory(_listedItems[index]);
        inventorySlot.SetIsTarget(currentMergeType == eMergeType.None && index < _matchingCount);
        inventorySlot.slot.SetListener(_ => OnClick_MergeInvSlot(inventorySlot));
        RefreshInventorySlot(inventorySlot);
    }

    /// <summary>
    /// Shows whether an item is selected, can be selected, is blocked because all slots are full, or doesn't match.
    /// </summary>
    private void RefreshInventorySlot(EquipMerge_InvSlot inventorySlot)
    {
        var (item, isSelected) = (inventorySlot.Accessory!, IsItemOnTargetSlot(inventorySlot.Accessory!));
        var isMatching = IsMatching(item, GetMergeTargetItemOrNull(), currentMergeType);
        inventorySlot.SetEnable(isMatching && (isSelected || !IsTargetSlotFull()));
        inventorySlot.SetLockState(currentMergeType != eMergeType.None && !isMatching);
        inventorySlot.SetSelected(isSelected);
    }

    public void RefreshUi_Buttons()
    {
        buttonMerge.SetEnable(IsTargetSlotFull());
        var canMergeAll = GetMergeTargetItemOrNull() is null && GetMergeAllTargetItems().Count > 0;
        buttonMergeAll.SetEnable(canMergeAll);
        objMergeAllAlert.SetActive(canMergeAll);
    }

    private static bool IsMatching(EquipmentItem item, EquipmentItem? target, eMergeType state) => state switch
    {
        eMergeType.Merge => Player.Equipment.CanMergeWith(item, target!),
        eMergeType.Reinforce => Player.Equipment.CanReinforceWith(item, target!),
        _ => Player.Equipment.CanMerge(item) || Player.Equipment.CanReinforce(item),
    };
}
