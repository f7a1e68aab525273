namespace HVT;

/// <summary>Base class of item slots, which show an icon, the rank, and the amount or level.</summary>
[RequireComponent(typeof(UiRect))]
public abstract class ItemSlotBase : Component
{
    /// <summary>Whether a click opens the item's tooltip.</summary>
    public bool showTooptip;
    public Button? btn;

    private Action<ItemSlotBase>? onClick;

    /// <summary>The item whose tooltip is shown. Set by <see cref="Setup(ItemData)"/>.</summary>
    public ItemData Item { get; set; }

    public abstract void Setup(Sprite? sprite, string text);

    public abstract void Setup(ItemBase? item);

    public abstract void RemoveItem();

    protected abstract void OnSetup(ItemData item);

    public void Setup(ItemData item)
    {
        Item = item;
        OnSetup(item);
    }

    public void SetListener(Action<ItemSlotBase>? listener) => onClick = listener;

    public void OnClick()
    {
        if (showTooptip)
            UiServices.ShowSlotItemDesc(this);
        onClick?.Invoke(this);
    }

    protected override void OnCreate() => btn?.AddClickHandler(OnClick);

    protected static Sprite? GetIcon(string resource) => SpriteAtlasManager.Get(resource);

    protected static void ShowIcon(Image image, Sprite? sprite)
    {
        image.Object.SetActive(true);
        image.Sprite = sprite;
    }

    protected static void HideIcon(Image image)
    {
        image.Object.SetActive(false);
        image.Sprite = null;
    }
}

public static class ItemSlotExtensions
{
    public static void Fill(this SizeSetter<ItemSlotBase> slots, List<ItemData> items) => slots.Fill(items, static (slot, item) => slot.Setup(item));

    public static void Fill(this SizeSetter<ItemSlotBase> slots, List<EquipmentItem> items) => slots.Fill(items, static (slot, item) => slot.Setup(item));
}

/// <summary>Shows the frame for an item's rank and hides the others.</summary>
internal static class RankFrames
{
    /// <param name="frames">One object per rank, starting with rank 1; null for a rank without a frame.</param>
    public static void Show(int rank, params ReadOnlySpan<SceneObject?> frames)
    {
        for (var i = 0; i < frames.Length; i++)
            frames[i]?.SetActive(i + 1 == rank);
    }
}
