namespace HVT;

/// <summary>Which contents of the lobby the account's level has opened.</summary>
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

    /// <summary>What opens on the way from one account level to another, the first one's own left out.</summary>
    public static IEnumerable<EUnlockContent> ContentsOfLevels(int above, int upTo) => Table.Unlock.Values
        .Where(row => row.condition_type == EUnlockCondition.level && row.condition_value > above && row.condition_value <= upTo)
        .Select(static row => row.content);
}
