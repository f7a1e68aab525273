namespace HVT;

/// <summary>
/// Converts experience to levels. Levels start at 1; <c>expArray[0]</c> is the experience needed to get from level 1 to
/// 2.
/// </summary>
public sealed class LevelSystem(int[] expArray, int maxLevel = -1)
{
    public readonly int MaxLevel = maxLevel == -1 ? expArray.Length : maxLevel;
    private readonly int[] _expArray = expArray;

    public long GetExpToLevelUp(int level) => level > MaxLevel ? -1 : _expArray[level - 1];

    /// <summary>Adds experience, which can raise the level. At the maximum level, experience keeps accumulating.</summary>
    public (int level, long exp) AddExp((int level, long exp) prev, long addExp)
    {
        var level = prev.level;
        var exp = prev.exp + addExp;
        while (level < MaxLevel)
        {
            var requiredExp = GetExpToLevelUp(level);
            if (exp < requiredExp)
                break;
            exp -= requiredExp;
            level++;
        }
        return (level, exp);
    }
}
