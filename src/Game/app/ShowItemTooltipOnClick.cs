namespace HVT;

/// <summary>A button that tells what the item of a slot is. Nobody uses it yet.</summary>
public sealed class ShowItemTooltipOnClick : Component
{
    public Button? btn;
    public ItemSlotBase? itemSlot;

    protected override void OnCreate()
    {
        if (btn is null || itemSlot is null)
            DestroyNow();
        else
            btn.AddClick(() => OutgameManager.ShowSlotItemDesc(itemSlot));
    }
}
