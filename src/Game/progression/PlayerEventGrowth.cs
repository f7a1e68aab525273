/*
 * Keeps two claim counters in the save, one per reward kind, each holding the last claimed level.
 * A claim is checked by GetClaimError, then adds the items, moves the matching counter, refreshes
 * the alert and saves. Because levels are claimed one by one, a single number is enough to tell
 * which rewards were received. A change of the pass product also refreshes the alert, since the
 * premium counter matters there only after a purchase.
 */
namespace HVT;

/// <summary>
/// The battle pass: a free reward for each account level, and premium rewards for players who bought the pass. Both kinds are
/// claimed in order.
/// </summary>
public sealed class PlayerEventGrowth
{
    [KeyOf<ProductInfo>] public const int PASS_PRODUCT_KEY = 263001;

    private static EventGrowthData SavedData => Player.DbContext.Event_growth.Entity;

    public void Init()
    {
        Player.Shop.GetProductCache(PASS_PRODUCT_KEY).onProductChanged += _ => UpdateAlert();
        UpdateAlert();
    }

    /// <summary>The account level up to which the free or the premium rewards are claimed.</summary>
    public int GetReceivedLevel(bool premium) => premium ? SavedData.premium : SavedData.normal;

    /// <summary>
    /// With a saved level of 3, levels 1 to 3 count as received and level 4 doesn't.
    /// </summary>
    public bool WasReceived(int level, bool premium) => GetReceivedLevel(premium) >= level;

    public bool WasBoughtPremium() => Player.Shop.GetProductCache(PASS_PRODUCT_KEY).WasBought();

    public async Task<bool> SendRequest_ReceiveReward(int level, bool isPremiumReward, PlayerErrorHandleDelegate? errorHandler = null)
    {
        if (GetClaimError(level, isPremiumReward) is var error and not EPlayerError.None)
            return Player.FailWith(error, errorHandler);
        var row = Table.EventGrowth[level];
        Player.Add(GetRewards(row, isPremiumReward));
        if (isPremiumReward)
            SavedData.premium = level;
        else
            SavedData.normal = level;
        UpdateAlert();
        await Player.DbContext.SaveChanges(false);
        TrackingEventManager.Instance.SendTrackingEventOutgame(
            OutgameTrackingType.outgame_growth_complete_xx, row.key_number.ToString(), 0);
        return true;
    }

    public static List<ItemData> GetRewards(EventGrowthInfo row, bool premium) =>
        ItemInfo.GetRewards(premium ? [row.premium_reward_key1, row.premium_reward_key2] : [row.normal_reward_key]);

    public void UpdateAlert()
    {
        var level = Player.OutgamePlayer.Level;
        AlertManager.SetAlert(eAlertType.Package_Growth, SavedData.normal < level || (WasBoughtPremium() && SavedData.premium < level));
    }

    /// <summary>
    /// The first failed check decides the error. In a table of 10 levels, with 3 claimed and an
    /// account level of 6, level 3 gives _AlreadyReceived, 7 gives _NeedLevel, 5 gives
    /// _NotCorrectOrderReward and 4 passes.
    /// </summary>
    private EPlayerError GetClaimError(int level, bool premium)
    {
        // Keeps levels above the table away from the row lookup in SendRequest_ReceiveReward.
        if (level > Table.EventGrowth.Values.Max(static row => row.level))
            return EPlayerError._MaxLevel;
        if (premium && !WasBoughtPremium())
            return EPlayerError.EventGrowth_Premium;
        if (WasReceived(level, premium))
            return EPlayerError._AlreadyReceived;
        if (Player.OutgamePlayer.Level < level)
            return EPlayerError._NeedLevel;
        return level == GetReceivedLevel(premium) + 1 ? EPlayerError.None : EPlayerError._NotCorrectOrderReward;
    }
}
