namespace HVT;

// The merge slots, and the list of items that can be put there.
public sealed partial class Canvas_EquipMerge
{
    private LongList<EquipMerge_InvSlot> _list = null!;
    private List<EquipmentItem> _listed = [];
    private int _fitting; // number of matching items, which come first in the list

    private int PlaceCount => currentMergeType switch
    {
        eMergeType.Merge => MERGE_SLOT_COUNT,
        eMergeType.Reinforce => PlayerEquipment.REINFORCE_ITEM_COUNT,
        _ => 0,
    };

    public EquipmentItem? GetMergeTargetItemOrNull() => Array.Find(mergeTargetSlots, static place => place.Accessory is not null)?.Accessory;

    public bool IsItemOnTargetSlot(EquipmentItem item) => Array.Exists(mergeTargetSlots, place => place.Accessory == item);

    public bool IsTargetSlotFull() => PlaceCount > 0 && mergeTargetSlots.Count(static place => place.Accessory is not null) == PlaceCount;

    /// <summary>"Merge all" doesn't use items of rank Epic or higher.</summary>
    public List<EquipmentItem> GetMergeAllTargetItems() => mergePossibleItems.FindAll(static item => item.Rank < ERank.Epic);

    public void SetItemToMergeTargetSlot(EquipmentItem item)
    {
        if (IsTargetSlotFull())
            return;
        Array.Find(mergeTargetSlots, static place => place.Accessory is null)?.SetAccessory(item);
        invSlots.Items.ForEach(ShowState);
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
        invSlots.Items.ForEach(ShowState);
        if (wasFull)
            animDesc.Play("mergeGuideIn");
        RefreshUi_Buttons();
    }

    /// <summary>Lists matching items first. If an item is selected for merging, lists only items of the same type.</summary>
    public void RefreshInventory(eMergeType state, EAccSortType preset)
    {
        var target = GetMergeTargetItemOrNull();
        var (first, rest) = (mergePossibleItems.ToList(), otherPossessItems.ToList());
        if (state != eMergeType.None)
        {
            var alike = first.Concat(rest).Where(item => item.EquipType == target!.EquipType).ToLookup(item => Fits(item, target, state));
            (first, rest) = (alike[true].ToList(), alike[false].ToList());
        }
        Player.Equipment.SortItems(first, preset);
        Player.Equipment.SortItems(rest, preset);
        (_fitting, _listed) = (first.Count, [.. first, .. rest]);
        objEmpty.SetActive(_listed.Count == 0);
        _list.Show(_listed.Count);
        textSort.Value = GearOrder.Name;
    }

    private void ShowRow(EquipMerge_InvSlot row, int place)
    {
        row.SetAccessory(_listed[place]);
        row.SetIsTarget(currentMergeType == eMergeType.None && place < _fitting);
        row.slot.SetListener(_ => OnClick_MergeInvSlot(row));
        ShowState(row);
    }

    /// <summary>
    /// Shows whether an item is selected, can be selected, is blocked because all slots are full, or doesn't match.
    /// </summary>
    private void ShowState(EquipMerge_InvSlot row)
    {
        var (item, chosen) = (row.Accessory!, IsItemOnTargetSlot(row.Accessory!));
        var fits = Fits(item, GetMergeTargetItemOrNull(), currentMergeType);
        row.SetEnable(fits && (chosen || !IsTargetSlotFull()));
        row.SetLockState(currentMergeType != eMergeType.None && !fits);
        row.SetSelected(chosen);
    }

    public void RefreshUi_Buttons()
    {
        buttonMerge.SetEnable(IsTargetSlotFull());
        var canMergeAll = GetMergeTargetItemOrNull() is null && GetMergeAllTargetItems().Count > 0;
        buttonMergeAll.SetEnable(canMergeAll);
        objMergeAllAlert.SetActive(canMergeAll);
    }

    private static bool Fits(EquipmentItem item, EquipmentItem? target, eMergeType state) => state switch
    {
        eMergeType.Merge => Player.Equipment.CanMergeWith(item, target!),
        eMergeType.Reinforce => Player.Equipment.CanReinforceWith(item, target!),
        _ => Player.Equipment.CanMerge(item) || Player.Equipment.CanReinforce(item),
    };
}
