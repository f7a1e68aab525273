namespace HVT;

/// <summary>One of the hero's equipment slots.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class EquipmentSlot_Equip : Component
{
    public ItemSlotBase slot = null!;
    public SceneObject objEmpty = null!, objLevelup = null!;
    public SceneObject? objEquipped;

    /// <summary>Plays the animation of a newly equipped item. Set by the template.</summary>
    public Action? onEquip;

    public EquipmentItem? Accessory { get; private set; }

    public EEquipType SlotType { get; private set; }

    public void Initialize(EEquipType type) => SlotType = type;

    public void SetEmpty() => Show(null);

    public void SetAccessory(EquipmentItem item)
    {
        Show(item);
        slot.Setup(item);
    }

    public void DoAnim_Equip() => onEquip?.Invoke();

    private void Show(EquipmentItem? item)
    {
        Accessory = item;
        slot.Object.SetActive(item is not null);
        objEmpty.SetActive(item is null);
        objLevelup.SetActive(item is not null && Player.Equipment.CanLevelUp(item));
        objEquipped?.SetActive(false);
    }
}

/// <summary>An inventory item, marked if its rank is higher than the equipped item's.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class AccessoryItemSlot_Inventory : Component
{
    public ItemSlotBase slot = null!;
    public SceneObject objHighTierMark = null!;

    public EquipmentItem? Equipment { get; private set; }

    public void Setup(EquipmentItem item)
    {
        Equipment = item;
        slot.Setup(item);
        objHighTierMark.SetActive(Player.Equipment.IsHighTierThanEquip(item));
    }
}
