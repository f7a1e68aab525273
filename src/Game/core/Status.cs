namespace HVT;

/// <summary>A set of stats. Missing stats count as 0.</summary>
public sealed class Status<T> where T : struct, Enum
{
    private readonly Dictionary<T, Stat> stats = [];

    public Dictionary<T, Stat>.KeyCollection Keys => stats.Keys;

    public Stat? GetStatOrNull(T stat) => stats.GetValueOrDefault(stat);

    /// <summary>Sets a stat's upper limit. Call this before adding modifiers: it doesn't update the current value.</summary>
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

    /// <summary>
    /// Adds the flat and percentage totals that another status has for this stat. Skips totals of 0 or less. The source of
    /// the new modifiers is <paramref name="other"/>.
    /// </summary>
    public void MergeFrom(T stat, Status<T> other)
    {
        if (!other.stats.TryGetValue(stat, out var found))
            return;
        // Read both totals before adding modifiers, because "other" can be this status.
        var flat = found.Flat;
        var percent = found.PercentAdd;
        if (flat > 0f)
            AddModifier(stat, new StatModifier(flat, EModifierType.Flat, other));
        if (percent > 0f)
            AddModifier(stat, new StatModifier(percent, EModifierType.PercendAdd, other));
    }

    /// <summary>Copies all modifiers of another status with their sources, but not the maximum values.</summary>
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
