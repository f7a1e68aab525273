using USM;

namespace HVT;

/// <summary>A slot for loot. Its UI states, one for each rank, determine its look.</summary>
public sealed class ItemSlot_LootItem : ItemSlotBase
{
    public Text textAmount = null!;
    public Image imageIcon = null!;
    public UiStateMachineBehaviour? usm_grade;

    public override void Setup(Sprite? sprite, string text)
    {
        imageIcon.Sprite = sprite;
        textAmount.Value = text;
    }

    public override void Setup(ItemBase? item)
    {
        imageIcon.Object.SetActive(true);
        var grade = "";
        if (item is EquipmentItem equipment)
            (imageIcon.Sprite, grade) = (GetIcon(equipment.Info.resource), equipment.Info.Rank.ToString());
        else if (item is Currency currency)
            (imageIcon.Sprite, grade) = (GetIcon(currency.Info.resource_icon), ((ERank)currency.Info.rank).ToString());
        usm_grade?.Play(grade);
    }

    public override void RemoveItem() => HideIcon(imageIcon);

    protected override void OnSetup(ItemData item)
    {
        var grade = "";
        switch (item.type)
        {
            case EItemType.Equip:
                var equipment = Table.Equip[item.key];
                ShowIcon(imageIcon, GetIcon(equipment.resource));
                textAmount.Value = "";
                grade = equipment.Rank.ToString();
                break;
            case EItemType.Currency:
                var currency = Table.Currency[item.key];
                ShowIcon(imageIcon, GetIcon(currency.resource_icon));
                textAmount.Value = "x" + item.amount.ToNumString();
                grade = ((ERank)currency.rank).ToString();
                break;
        }
        usm_grade?.Play(grade);
    }
}

/// <summary>A slot for loot, with a separate frame object for each rank.</summary>
public sealed class ItemSlot_LootItem_Item_Rare : ItemSlotBase, IPointerClick
{
    public Text textAmount = null!;
    public Image imageIcon = null!;
    public SceneObject? obj_normal, obj_good, obj_rare, obj_epic, obj_legend;

    public override void Setup(Sprite? sprite, string text)
    {
        imageIcon.Sprite = sprite;
        textAmount.Value = text;
        SetRarity((int)ERank.Normal);
    }

    public override void Setup(ItemBase? item)
    {
        imageIcon.Object.SetActive(true);
        if (item is EquipmentItem equipment)
        {
            imageIcon.Sprite = GetIcon(equipment.Info.resource);
            SetRarity((int)equipment.Rank);
        }
        else if (item is Currency currency)
            imageIcon.Sprite = GetIcon(currency.Info.resource_icon);
    }

    public override void RemoveItem() => HideIcon(imageIcon);

    public void OnPointerClick(PointerEvent pointer) => OnClick();

    public void SetRarity(int rank) => RankFrames.Show(rank, obj_normal, obj_good, obj_rare, obj_epic, obj_legend);

    protected override void OnSetup(ItemData item)
    {
        if (item.type != EItemType.Currency)
            return;
        ShowIcon(imageIcon, GetIcon(Table.Currency[item.key].resource_icon));
        textAmount.Value = item.amount.ToString();
        SetRarity((int)ERank.Normal);
    }
}
