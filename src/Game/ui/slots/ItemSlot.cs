namespace HVT;

/// <summary>A slot that shows an item's icon, amount and rank.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class ItemSlot : Component, IPointerClick
{
    public Text textAmount = null!;
    public Image imageIcon = null!;
    public Button? btn;
    public SceneObject? obj_normal, obj_good, obj_rare, obj_epic, obj_legend;

    private Action<ItemSlot>? onClick;

    public ItemBase? Item { get; set; }

    public void Setup(Sprite? sprite, string text)
    {
        imageIcon.Sprite = sprite;
        textAmount.Value = text;
        SetRarity((int)ERank.Normal);
    }

    public void Setup(ItemData item)
    {
        if (item.type != EItemType.Currency)
            return;
        imageIcon.Object.SetActive(true);
        Setup(SpriteAtlasManager.Get(Table.Currency[item.key].resource_icon), item.amount.ToString());
    }

    public void Setup(ItemBase? item)
    {
        Item = item;
        imageIcon.Object.SetActive(true);
        if (item is not EquipmentItem equipment)
            return;
        imageIcon.Sprite = SpriteAtlasManager.Get(equipment.Info.resource);
        SetRarity((int)equipment.Rank);
    }

    public void RemoveItem()
    {
        Item = null;
        imageIcon.Object.SetActive(false);
        imageIcon.Sprite = null;
    }

    public void SetListener(Action<ItemSlot>? listener) => onClick = listener;

    public void OnClick() => onClick?.Invoke(this);

    public void OnPointerClick(PointerEvent pointer) => OnClick();

    public void SetRarity(int rank) => RankFrames.Show(rank, obj_normal, obj_good, obj_rare, obj_epic, obj_legend);

    public static void DoAnim_SlotActive(SceneObject obj, SceneObject parent, float size = 2) { }

    protected override void OnCreate() => btn?.AddClickHandler(OnClick);
}

/// <summary>An image with a text.</summary>
public sealed class DefaultSlot : Component
{
    public Image img = null!;
    public Text text = null!;
}
