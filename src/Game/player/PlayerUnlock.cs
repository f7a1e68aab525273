namespace HVT;

/// <summary>The lobby features that the account level has unlocked.</summary>
public sealed class PlayerUnlock
{
    public readonly HashSet<EUnlockContent> _unlockedContents = [];

    public void Init()
    {
        _unlockedContents.Clear();
        _unlockedContents.Add(EUnlockContent.none);
        _unlockedContents.UnionWith(ContentsOfLevels(int.MinValue, Player.OutgamePlayer.Level));
    }

    public void UnlockContent(EUnlockContent[] contents)
    {
        _unlockedContents.UnionWith(contents);
        Player.News.Locks.UnionWith(contents);
        UiEvents.Raise(UiEvent.UnlockChanged, [contents]);
    }

    public bool IsContentsUnlocked(EUnlockContent content) => _unlockedContents.Contains(content);

    /// <summary>Features that unlock after level <paramref name="above"/>, up to level <paramref name="upTo"/>.</summary>
    public static IEnumerable<EUnlockContent> ContentsOfLevels(int above, int upTo) => Table.Unlock.Values
        .Where(row => row.condition_type == EUnlockCondition.level && row.condition_value > above && row.condition_value <= upTo)
        .Select(static row => row.content);
}
