namespace HVT;

/// <summary>A slot that shows either a currency or a piece of equipment (with its rank, type, level and reinforcement).</summary>
public class ItemSlot_AccessorySlotBase : ItemSlotBase
{
    public Text text_level = null!;
    public Text text_amount = null!;
    public Image img_icon = null!;
    public SceneObject? obj_normal, obj_good, obj_rare, obj_epic, obj_legend;
    public SceneObject? obj_reinforce, obj_reinforce_epic, obj_reinforce_legend;
    public Text? text_reinforce;
    public SceneObject? obj_type_normal, obj_type_good, obj_type_rare, obj_type_epic, obj_type_legend;
    public Image? img_type;
    public Sprite? spr_type_armor, spr_type_belt, spr_type_gloves, spr_type_neckless, spr_type_shoes, spr_type_weapon;

    public override void Setup(Sprite? sprite, string text)
    {
        img_icon.Sprite = sprite;
        text_level.Value = text;
        SetRarity((int)ERank.Normal);
        SetReinforce(ERank.Normal, 0);
    }

    public override void Setup(ItemBase? item)
    {
        img_icon.Object.SetActive(true);
        if (item is not EquipmentItem equipment)
        {
            SetEquipmentType(EEquipType.None);
            return;
        }
        img_icon.Sprite = GetIcon(equipment.Info.resource);
        SetRarity((int)equipment.Rank);
        SetLevelText(equipment.Level);
        SetReinforce(equipment.Rank, equipment.Reinforce);
        SetEquipmentType(equipment.EquipType);
    }

    public override void RemoveItem() { }

    public void SetRarity(int rank)
    {
        RankFrames.Show(rank, obj_normal, obj_good, obj_rare, obj_epic, obj_legend);
        RankFrames.Show(rank, obj_type_normal, obj_type_good, obj_type_rare, obj_type_epic, obj_type_legend);
    }

    public void SetReinforce(ERank rank, int reinforce)
    {
        obj_reinforce?.SetActive(reinforce > 0);
        if (reinforce < 1 || text_reinforce is null)
            return;
        text_reinforce.Value = reinforce.ToString();
        obj_reinforce_epic?.SetActive(rank == ERank.Epic);
        obj_reinforce_legend?.SetActive(rank == ERank.Legend);
    }

    public void SetEquipmentType(EEquipType type)
    {
        if (img_type is null)
            return;
        img_type.Object.SetActive(type != EEquipType.None);
        img_type.Object.Parent?.SetActive(type != EEquipType.None);
        img_type.Sprite = type switch
        {
            EEquipType.weapon => spr_type_weapon,
            EEquipType.necklet => spr_type_neckless,
            EEquipType.glove => spr_type_gloves,
            EEquipType.armor => spr_type_armor,
            EEquipType.belt => spr_type_belt,
            EEquipType.shoes => spr_type_shoes,
            _ => img_type.Sprite,
        };
    }

    public void SetLevelText(int level) => text_level.Value = $"LV.{level}";

    public void SetAmountText(string amount) => text_amount.Value = "x" + amount;

    protected override void OnSetup(ItemData item)
    {
        switch (item.type)
        {
            case EItemType.Currency:
                var currency = Table.Currency[item.key];
                ShowIcon(img_icon, GetIcon(currency.resource_icon));
                SetLevelVisible(false);
                SetAmountText(item.amount.ToNumString());
                SetRarity(currency.rank);
                SetReinforce((ERank)currency.rank, 0);
                SetEquipmentType(EEquipType.None);
                break;
            case EItemType.Equip:
                var equipment = Table.Equip[item.key];
                ShowIcon(img_icon, GetIcon(equipment.resource));
                SetLevelVisible(true);
                SetLevelText(1);
                SetAmountText(item.amount.ToString());
                SetRarity(equipment.equip_rank);
                SetReinforce(equipment.Rank, 0);
                SetEquipmentType(equipment.equip_type);
                break;
        }
    }

    private void SetLevelVisible(bool isVisible)
    {
        text_level.Object.SetActive(isVisible);
        text_amount.Object.SetActive(!isVisible);
    }
}
