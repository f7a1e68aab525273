namespace HVT;

/// <summary>The lobby features that the account level has unlocked.</summary>
public sealed class PlayerUnlock
{
    public readonly HashSet<EUnlockContent> _unlockedContents = [];

    public void Init()
    {
        _unlockedContents.Clear();
        _unlockedContents.Add(EUnlockContent.none);
        _unlockedContents.UnionWith(GetContentsUnlockedBetween(int.MinValue, Player.OutgamePlayer.Level));
    }

    public void UnlockContent(EUnlockContent[] contents)
    {
        _unlockedContents.UnionWith(contents);
        Player.PendingPopups.UnlockedFeatures.UnionWith(contents);
        UiEvents.Raise(UiEvent.UnlockChanged, [contents]);
    }

    public bool IsContentsUnlocked(EUnlockContent content) => _unlockedContents.Contains(content);

    /// <summary>Features that unlock after level <paramref name="fromLevel"/>, up to level <paramref name="toLevel"/>.</summary>
    public static IEnumerable<EUnlockContent> GetContentsUnlockedBetween(int fromLevel, int toLevel) => Table.Unlock.Values
        .Where(row => row.condition_type == EUnlockCondition.level && row.condition_value > fromLevel && row.condition_value <= toLevel)
        .Select(static row => row.content);
}
