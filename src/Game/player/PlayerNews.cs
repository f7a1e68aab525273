namespace HVT;

/// <summary>
/// What the player has won and has not been shown yet, because a fight began first or he is in one. The lobby tells it, once.
/// </summary>
public sealed class PlayerNews
{
    /// <summary>The last watch level that was cheered.</summary>
    public int Level { get; set; }

    /// <summary>Open by now, but locked to the eye until the player sees the lock spring open.</summary>
    public HashSet<EUnlockContent> Locks { get; } = [];

    public List<ItemResultSetupData> Goods { get; } = [];
}
