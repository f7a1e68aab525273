namespace HVT;

public struct ItemResultSetupData : IQueueableViewData
{
    public Canvas_ItemResult.ETitleText Title { get; set; }

    public List<ItemData> Items { get; set; }

    /// <summary>Pieces of equipment to show with their level and reinforcement, before the other <see cref="Items"/>.</summary>
    public List<EquipmentItem>? Equipments { get; set; }
}

/// <summary>Shows rewards or refunds. When the view closes, currency icons fly to their counters.</summary>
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

    private List<ItemData> _displayedItems = [];
    private ETitleText _title;

    /// <summary>Shows rewards. If the view is already open with other rewards, adds the new rewards to them.</summary>
    public static void Present(List<ItemData> rewards)
    {
        if (UiServices.GetTopBar() is null || GameManager.Instance.IsBusy || UiManager.GetIfOpen<Canvas_ItemResult>() is { _title: ETitleText.Refund } or { _displayedItems.Count: 0 })
        {
            PresentNext(new ItemResultSetupData { Title = ETitleText.Reward, Items = rewards });
            return;
        }
        var view = UiManager.Get<Canvas_ItemResult>();
        rewards = [.. view._displayedItems, .. rewards];
        rewards.Merge();
        if (!view.IsActive)
            UiManager.Add(view);
        view.SetTitleText(ETitleText.Reward);
        view.Setup(rewards);
    }

    /// <summary>
    /// Shows a result once the player has closed the current result. During a battle, waits until the player is back in the
    /// lobby.
    /// </summary>
    public static void PresentNext(ItemResultSetupData result)
    {
        Player.PendingPopups.Rewards.Add(result);
        if (UiServices.GetTopBar() is not null)
            UiManager.Instance.Enqueue<Canvas_ItemResult>(result);
    }

    /// <summary>Like <see cref="Present"/>, but completes when the player has closed the view.</summary>
    public static async Task PresentAndWait(List<ItemData> rewards)
    {
        Present(rewards);
        await Async.Until(static () => UiServices.GetTopBar() is null || (!UiManager.Get<Canvas_ItemResult>().IsActive && Player.PendingPopups.Rewards.Count == 0));
    }

    public void SetTitleText(ETitleText title)
    {
        if (title is not (ETitleText.Refund or ETitleText.Reward))
            return;
        _title = title;
        text_title.Value = LocalizationManager.GetLocalizedString(title == ETitleText.Reward ? "outgame_itemresult_title_reward" : "outgame_itemresult_title_refund");
        Layout.RebuildNow(text_title.Object.Parent!);
    }

    public void Setup(IQueueableViewData? data)
    {
        if (data is not ItemResultSetupData result)
            return;
        Player.PendingPopups.Rewards.Remove(result);
        SetTitleText(result.Title);
        if (result.Equipments is null)
            Setup(result.Items);
        else
            Setup(result.Equipments, result.Items.FindAll(static it => it.type == EItemType.Equip), result.Items.FindAll(static it => it.type != EItemType.Equip));
    }

    public void Setup(List<ItemData> items)
    {
        _displayedItems = items;
        ArrangeSlots(items.Count);
        slotController.Setup(items, showInterval);
    }

    public void Setup(List<EquipmentItem> items) => Setup(items, [], []);

    public void Setup(List<EquipmentItem> equipments, List<ItemData> equipTypes, List<ItemData> currency)
    {
        ArrangeSlots(equipments.Count + equipTypes.Count + currency.Count);
        slotController.Setup(equipments, equipTypes, currency, showInterval);
    }

    public override void OnHide()
    {
        base.OnHide();
        _displayedItems = [];
        DoCurrencyAnim([.. slotController.rewardSlots_currency.Items.Select(static it => it.Item)]);
    }

    public void DoCurrencyAnim(List<ItemData> rewards)
    {
        foreach (var reward in rewards)
            if (slotController.rewardSlots_currency.Items.Find(it => it.Item.key == reward.key) is { } slot)
                UiServices.DoCurrencyAnim(reward.key, slot.Object.Position);
    }

    /// <summary>
    /// Arranges the slots in rows of three. If there are many, makes the rows longer and the slots smaller, so that all
    /// fit on the screen.
    /// </summary>
    private void ArrangeSlots(int count)
    {
        const float availableWidth = 672, groupWidth = 840;
        if (slotController.layoutGroup is not { } group || slotController.rewardSlots_currency.data.template.Get<UiRect>() is not { } slot)
            return;
        var columns = Math.Max(3, (int)MathF.Ceiling(MathF.Sqrt(count)));
        var rowWidth = columns * (slot.Width + group.Gap) - group.Gap;
        var scale = MathF.Min(1, availableWidth / rowWidth);
        var rect = group.Object.Get<UiRect>()!;
        rect.Width = groupWidth / scale;
        group.Padding = group.Padding with { Left = (rect.Width - rowWidth) / 2, Right = (rect.Width - rowWidth) / 2 };
        group.Object.LocalScale = new System.Numerics.Vector2(scale);
    }
}
