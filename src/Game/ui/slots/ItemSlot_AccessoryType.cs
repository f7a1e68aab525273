namespace HVT;

/// <summary>A slot for several identical pieces of equipment. Shows their number instead of a level.</summary>
public sealed class ItemSlot_AccessoryType : ItemSlotBase
{
    public Text text_amount = null!;
    public Image img_icon = null!;
    public SceneObject? obj_normal, obj_good, obj_rare, obj_epic, obj_legend;

    public override void Setup(Sprite? sprite, string text) => throw new NotImplementedException();

    public override void Setup(ItemBase? item) => throw new NotImplementedException();

    public override void RemoveItem() => throw new NotImplementedException();

    public void SetRarity(int rank) => RankFrames.Show(rank, obj_normal, obj_good, obj_rare, obj_epic, obj_legend);

    protected override void OnSetup(ItemData item)
    {
        var row = Table.Equip[item.key];
        ShowIcon(img_icon, GetIcon(row.resource));
        text_amount.Value = $"x{(int)item.amount}";
        SetRarity(row.equip_rank);
    }
}
