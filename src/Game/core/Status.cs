namespace HVT;

/// <summary>The stats of one owner. A key without a stat reads 0.</summary>
public sealed class Status<T> where T : struct, Enum
{
    private readonly Dictionary<T, Stat> stats = [];

    public Dictionary<T, Stat>.KeyCollection Keys => stats.Keys;

    public Stat? GetStatOrNull(T stat) => stats.GetValueOrDefault(stat);

    /// <summary>Caps belong right after construction or <see cref="Clear"/>, before the first modifier.</summary>
    public void SetMaxValue(T stat, float value) => GetOrCreate(stat).MaxValue = value;

    public float GetValue(T stat) => stats.TryGetValue(stat, out var found) ? found.Value : 0f;

    public float GetPercentAdd(T stat) => stats.TryGetValue(stat, out var found) ? found.PercentAdd : 0f;

    public void AddModifier(T stat, StatModifier modifier) => GetOrCreate(stat).AddModifier(modifier);

    public bool RemoveAllModifiersBySource(T stat, object? source) =>
        stats.TryGetValue(stat, out var found) && found.RemoveAllModifiersBySource(source);

    public void RemoveAllModifiersBySource(object? source)
    {
        foreach (var stat in stats.Values)
            stat.RemoveAllModifiersBySource(source);
    }

    public void Clear() => stats.Clear();

    /// <summary>Adds the positive totals of one stat of another status, with that status as source.</summary>
    public void MergeFrom(T stat, Status<T> other)
    {
        if (!other.stats.TryGetValue(stat, out var found))
            return;
        // Both totals are read first: other may be this status.
        var flat = found.Flat;
        var percent = found.PercentAdd;
        if (flat > 0f)
            AddModifier(stat, new StatModifier(flat, EModifierType.Flat, other));
        if (percent > 0f)
            AddModifier(stat, new StatModifier(percent, EModifierType.PercendAdd, other));
    }

    /// <summary>Copies every modifier of another status with its own source; caps stay behind.</summary>
    public void MergeFrom(Status<T> other)
    {
        foreach (var (key, stat) in other.stats)
        {
            var target = GetOrCreate(key);
            var modifiers = stat.Modifiers;
            for (int i = 0, count = modifiers.Count; i < count; i++)
                target.AddModifier(modifiers[i]);
        }
    }

    private Stat GetOrCreate(T key)
    {
        if (!stats.TryGetValue(key, out var stat))
        {
            stat = new Stat();
            stats.Add(key, stat);
        }
        return stat;
    }
}
