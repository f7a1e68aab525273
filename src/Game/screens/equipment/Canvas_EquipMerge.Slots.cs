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

    public EquipmentItem? GetMergeTargetItemOrNull() => Array.Find(mergeTargetSlots, static place => place.Accessory is not null)?.Accessory;

    public bool IsItemOnTargetSlot(EquipmentItem item) => Array.Exists(mergeTargetSlots, place => place.Accessory == item);

    public bool IsTargetSlotFull() => SlotCount > 0 && mergeTargetSlots.Count(static place => place.Accessory is not null) == SlotCount;

    /// <summary>"Merge all" doesn't use items of rank Epic or higher.</summary>
    public List<EquipmentItem> GetMergeAllTargetItems() => mergePossibleItems.FindAll(static item => item.Rank < ERank.Epic);

    public void SetItemToMergeTargetSlot(EquipmentItem item)
    {
        if (IsTargetSlotFull())
            return;
        Array.Find(mergeTargetSlots, static place => place.Accessory is null)?.SetAccessory(item);
        invSlots.Items.ForEach(RefreshRowState);
        if (IsTargetSlotFull())
            animDesc.Play("mergeGuideOut");
        RefreshUi_Buttons();
    }

    public void RemoveItemFromMergeTargetSlot(EquipmentItem item)
    {
        if (currentMergeType == eMergeType.None || Array.Find(mergeTargetSlots, place => place.Accessory == item) is not { } place)
            return;
        if (place == mergeTargetSlots[0])
        {
            SetMergeState(eMergeType.None, null);
            return;
        }
        var wasFull = IsTargetSlotFull();
        place.SetGhost(item);
        invSlots.Items.ForEach(RefreshRowState);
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

    private void SetupRow(EquipMerge_InvSlot row, int index)
    {
        row.SetAccessory(_listedItems[index]);
        row.SetIsTarget(currentMergeType == eMergeType.None && index < _matchingCount);
        row.slot.SetListener(_ => OnClick_MergeInvSlot(row));
        RefreshRowState(row);
    }

    /// <summary>
    /// Shows whether an item is selected, can be selected, is blocked because all slots are full, or doesn't match.
    /// </summary>
    private void RefreshRowState(EquipMerge_InvSlot row)
    {
        var (item, isSelected) = (row.Accessory!, IsItemOnTargetSlot(row.Accessory!));
        var isMatching = IsMatching(item, GetMergeTargetItemOrNull(), currentMergeType);
        row.SetEnable(isMatching && (isSelected || !IsTargetSlotFull()));
        row.SetLockState(currentMergeType != eMergeType.None && !isMatching);
        row.SetSelected(isSelected);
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
