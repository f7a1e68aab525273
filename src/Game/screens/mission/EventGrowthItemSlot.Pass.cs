namespace HVT;

// The part of the slot that displays a reward of the battle pass.
public sealed partial class EventGrowthItemSlot
{
    public EventGrowthInfo EventGrowthInfo { get; private set; } = null!;

    /// <param name="index">0 is the free reward, 1 and 2 are for owners of the pass.</param>
    public void Setup(EventGrowthInfo row, int index)
    {
        EventGrowthInfo = row;
        var premium = index > 0;
        var reward = PlayerEventGrowth.GetRewards(row, premium)[premium ? index - 1 : 0];
        img_icon.Sprite = SpriteAtlasManager.Get(Table.Currency[reward.key].resource_icon);
        text_amount.Value = reward.amount.ToNumString();
        var isReceived = Player.EventGrowth.WasReceived(row.level, premium);
        var isLocked = Player.OutgamePlayer.Level < row.level || (premium && !Player.EventGrowth.WasBoughtPremium());
        obj_received.SetActive(isReceived);
        obj_lock.SetActive(isLocked);
        foreach (var highlight in obj_ready)
            highlight.SetActive(!isReceived && !isLocked);
    }
}
