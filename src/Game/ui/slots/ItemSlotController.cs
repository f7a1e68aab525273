using System.Collections;
using Emberwatch.Engine;

namespace HVT;

/// <summary>A field of won things: equipment first, then the rest, shown all at once or one after another.</summary>
public sealed class ItemSlotController : Component
{
    private const int RevealSound = 422008;

    public LayoutGroup? layoutGroup;
    public SizeSetter<ItemSlotBase> rewardSlots_equipment = null!;
    public SizeSetter<ItemSlotBase> rewardSlots_equipmentType = null!;
    public SizeSetter<ItemSlotBase> rewardSlots_currency = null!;

    public void Setup(List<EquipmentItem> items, float intervalTime = 0)
    {
        SetSizes(items.Count, 0, 0);
        for (var i = 0; i < items.Count; i++)
            rewardSlots_equipment[i].Setup(items[i]);
        Reveal(intervalTime);
    }

    public void Setup(List<ItemData> items, float intervalTime = 0)
    {
        var equipment = items.FindAll(static it => it.type == EItemType.Equip);
        var others = items.FindAll(static it => it.type != EItemType.Equip);
        SetSizes(equipment.Count, 0, others.Count);
        Fill(rewardSlots_equipment, equipment);
        Fill(rewardSlots_currency, others);
        Reveal(intervalTime);
    }

    public void Setup(List<EquipmentItem> equipments, List<ItemData> equipTypes, List<ItemData> currency, float intervalTime = 0)
    {
        SetSizes(0, 0, 0);
        SetSizes(equipments.Count, equipTypes.Count, currency.Count);
        for (var i = 0; i < equipments.Count; i++)
            rewardSlots_equipment[i].Setup(equipments[i]);
        Fill(rewardSlots_equipmentType, equipTypes);
        Fill(rewardSlots_currency, currency);
        Reveal(intervalTime);
    }

    public IEnumerator ActivateSlotsSequentially(List<ItemSlotBase> slots, float intervalTime)
    {
        if (layoutGroup is not null)
        {
            // Laid out once with everyone present, so that nobody moves when the next one appears.
            Layout.RebuildNow(layoutGroup.Object);
            layoutGroup.Enabled = false;
        }
        foreach (var slot in slots)
            slot.Object.SetActive(false);
        foreach (var slot in slots)
        {
            slot.Object.SetActive(true);
            slot.Object.Get<Animator>()?.Play("ui_iconStart");
            SoundController.Instance.PlaySoundByKey(RevealSound);
            yield return Wait.Seconds(intervalTime);
        }
        if (layoutGroup is not null)
            layoutGroup.Enabled = true;
    }

    protected override void OnCreate()
    {
        SceneObject[] templates = [rewardSlots_equipment.data.template, rewardSlots_equipmentType.data.template, rewardSlots_currency.data.template];
        foreach (var slots in (SizeSetter<ItemSlotBase>[])[rewardSlots_equipment, rewardSlots_equipmentType, rewardSlots_currency])
            slots.DestroyAllChildren(templates);
    }

    protected override void OnDisable() => StopRevealing();

    private void SetSizes(int equipment, int equipmentType, int currency)
    {
        rewardSlots_equipment.SetSize(equipment);
        rewardSlots_equipmentType.SetSize(equipmentType);
        rewardSlots_currency.SetSize(currency);
    }

    private static void Fill(SizeSetter<ItemSlotBase> slots, List<ItemData> items)
    {
        for (var i = 0; i < items.Count; i++)
            slots[i].Setup(items[i]);
    }

    private void StopRevealing()
    {
        StopAllRoutines();
        if (layoutGroup is not null)
            layoutGroup.Enabled = true;
    }

    private void Reveal(float intervalTime)
    {
        StopRevealing();
        if (intervalTime > 0)
            StartRoutine(ActivateSlotsSequentially([.. rewardSlots_equipment.Items, .. rewardSlots_equipmentType.Items, .. rewardSlots_currency.Items], intervalTime));
    }
}

/// <summary>Items by the place where they are worn.</summary>
public sealed class ItemSlotController<TEnum, TItem> where TEnum : notnull where TItem : class
{
    private readonly Dictionary<TEnum, TItem> itemDic = [];

    public List<TItem> Items { get; } = [];

    public TItem? GetEquippedItemOrNull(TEnum type) => itemDic.GetValueOrDefault(type);

    public void Equip(TEnum type, TItem item)
    {
        Unequip(type);
        itemDic.Add(type, item);
        Items.Add(item);
    }

    public TItem? Unequip(TEnum type)
    {
        if (itemDic.Remove(type, out var item))
            Items.Remove(item);
        return item;
    }
}
