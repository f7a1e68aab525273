namespace HVT;

/// <summary>The hero's level within a run. It starts at 1, and each level grants a skill point.</summary>
public sealed class IngameLevel
{
    private readonly LevelSystem _levelSystem;
    private IngameSaveData_Level _data = new();

    public IngameLevel()
    {
        var requiredExp = new int[Table.Level.Count];
        var i = 0;
        foreach (var row in Table.Level.Values)
            requiredExp[i++] = row.ingame_xp;
        _levelSystem = new LevelSystem(requiredExp, Table.Const.max_ingame_character_level);
    }

    public int Level => _data.level;

    /// <summary>Experience toward the next level. Not capped at the maximum level.</summary>
    public long Exp => _data.exp;

    /// <summary>Experience required for the whole level, not just the remainder.</summary>
    public long ExpToLevelUp => _levelSystem.GetExpToLevelUp(Level);

    public float ExpRate => (float)Exp / ExpToLevelUp;

    public void Init() => _data = IngamePlayer.CurrentRun.level;

    /// <summary>Returns whether the level has increased.</summary>
    public bool AddExp(long exp)
    {
        var oldLevel = _data.level;
        (_data.level, _data.exp) = _levelSystem.AddExp((oldLevel, _data.exp), exp);
        if (_data.level == oldLevel)
            return false;
        Game.Current.Skill.AddPoint(_data.level - oldLevel);
        return true;
    }

    public long CalcExpToLevelUp(int from, int to)
    {
        var sum = 0L;
        for (var level = from; level < to; level++)
            sum += _levelSystem.GetExpToLevelUp(level);
        return sum;
    }
}
