namespace HVT;

/// <summary>
/// Rewards, level-ups and unlocks that the player hasn't seen yet because a battle was starting or running. The lobby shows them.
/// </summary>
public sealed class PlayerPendingPopups
{
    /// <summary>The last account level for which the level-up screen was shown.</summary>
    public int LastShownLevel { get; set; }

    /// <summary>Features that are unlocked but still displayed as locked, until their unlock animations play, in this order.</summary>
    public SortedSet<EUnlockContent> UnlockedFeatures { get; } = [];

    public List<ItemResultSetupData> Rewards { get; } = [];
}
