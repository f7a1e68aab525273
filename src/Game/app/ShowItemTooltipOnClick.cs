namespace HVT;

/// <summary>Shows the tooltip of a slot's item when the button is clicked. Currently unused.</summary>
public sealed class ShowItemTooltipOnClick : Component
{
    public Button? btn;
    public ItemSlotBase? itemSlot;

    protected override void OnCreate()
    {
        if (btn is null || itemSlot is null)
            DestroyNow();
        else
            btn.AddClickHandler(() => OutgameManager.ShowSlotItemDesc(itemSlot));
    }
}
