using System.Globalization;

namespace HVT;

/// <summary>Stands for some piece of equipment of a type and rank.</summary>
public sealed class ItemSlot_AccessoryType : ItemSlotBase
{
    public Text text_amount = null!;
    public Image img_icon = null!;
    public SceneObject? obj_normal, obj_good, obj_rare, obj_epic, obj_legend;
    public Sprite? sprite_weapon, sprite_necklet, sprite_glove, sprite_armor, sprite_belt, sprite_shoes;

    public override void Setup(Sprite? sprite, string text) => throw new NotImplementedException();

    public override void Setup(ItemBase? item) => throw new NotImplementedException();

    public override void RemoveItem() => throw new NotImplementedException();

    public void SetRarity(int rank) => RankFrames.Show(rank, obj_normal, obj_good, obj_rare, obj_epic, obj_legend);

    protected override void OnSetup(ItemData item)
    {
        var row = Table.Equip[item.key];
        ShowIcon(img_icon, row.equip_type switch
        {
            EEquipType.weapon => sprite_weapon,
            EEquipType.necklet => sprite_necklet,
            EEquipType.glove => sprite_glove,
            EEquipType.armor => sprite_armor,
            EEquipType.belt => sprite_belt,
            EEquipType.shoes => sprite_shoes,
            _ => throw new NotImplementedException(),
        });
        text_amount.Value = string.Create(CultureInfo.InvariantCulture, $"x{(int)item.amount}");
        SetRarity(row.equip_rank);
    }
}
