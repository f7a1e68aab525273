namespace HVT;

/// <summary>Turns experience into levels. Levels count from 1; entry i of the array is the price of leaving level i + 1.</summary>
public sealed class LevelSystem(int[] expArray, int maxLevel = -1)
{
    public readonly int MaxLevel = maxLevel == -1 ? expArray.Length : maxLevel;
    private readonly int[] _expArray = expArray;

    public long GetExpToLevelUp(int level) => level > MaxLevel ? -1 : _expArray[level - 1];

    /// <summary>At the highest level experience goes on piling up and is never converted.</summary>
    public (int level, long exp) AddExp((int level, long exp) prev, long addExp)
    {
        var level = prev.level;
        var exp = prev.exp + addExp;
        while (level < MaxLevel)
        {
            var need = GetExpToLevelUp(level);
            if (exp < need)
                break;
            exp -= need;
            level++;
        }
        return (level, exp);
    }
}
