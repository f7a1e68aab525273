using Emberwatch.Engine;

namespace HVT;

public struct ItemResultSetupData : IQueueableViewData
{
    public Canvas_ItemResult.ETitleText Title { get; set; }

    public List<ItemData> Items { get; set; }
}

/// <summary>Shows what the player just won or got back. On leaving, the currencies fly to their counters.</summary>
[ResourcePath("UI/Outgame/Canvas_AccessoryInventory/Canvas_AccessoryMergeRefund")]
public sealed class Canvas_ItemResult : UiView, IQueueableView
{
    public enum ETitleText
    {
        Refund = 0,
        Reward = 1,
    }

    public Text text_title = null!;
    public ItemSlotController slotController = null!;
    public float showInterval = 0.15f;

    public void SetTitleText(ETitleText title)
    {
        if (title is not (ETitleText.Refund or ETitleText.Reward))
            return;
        text_title.Value = LocalizationManager.GetLocalizedString(title == ETitleText.Reward ? "outgame_itemresult_title_reward" : "outgame_itemresult_title_refund");
        Layout.RebuildNow(text_title.Object.Parent!);
    }

    public void Setup(IQueueableViewData? data)
    {
        if (data is not ItemResultSetupData result)
            return;
        SetTitleText(result.Title);
        Setup(result.Items);
    }

    public void Setup(List<ItemData> items) => slotController.Setup(items, showInterval);

    public void Setup(List<EquipmentItem> items) => slotController.Setup(items, showInterval);

    public void Setup(List<EquipmentItem> equipments, List<ItemData> equipTypes, List<ItemData> currency) =>
        slotController.Setup(equipments, equipTypes, currency, showInterval);

    public override void OnHide()
    {
        base.OnHide();
        DoCurrencyAnim([.. slotController.rewardSlots_currency.Items.Select(static it => it.Item)]);
    }

    public void DoCurrencyAnim(List<ItemData> rewards)
    {
        foreach (var reward in rewards)
            if (slotController.rewardSlots_currency.Items.Find(it => it.Item.key == reward.key) is { } slot)
                UiServices.DoCurrencyAnim(reward.key, slot.Object.Position);
    }
}
