namespace HVT;

/// <summary>A place on the hero's body: the gear worn there, or the room for some.</summary>
[Needs(typeof(UiRect))]
public sealed class EquipmentSlot_Equip : Component
{
    public ItemSlotBase slot = null!;
    public SceneObject objEmpty = null!, objLevelup = null!;
    public SceneObject? objEquipped;

    /// <summary>What happens around the slot when something was just put on.</summary>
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

/// <summary>Gear in the bag, marked when it is better than what the hero wears.</summary>
[Needs(typeof(UiRect))]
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
