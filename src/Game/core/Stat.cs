namespace HVT;

public enum EModifierType
{
    Flat = 0,
    PercendAdd = 1,
}

/// <summary>One applied change of a stat. The source is compared by identity: a text used as source must be one shared instance.</summary>
public readonly struct StatModifier(float value, EModifierType modifierType, object? source)
{
    public readonly float value = value;
    public readonly EModifierType modifierType = modifierType;
    public readonly object? source = source;
}

/// <summary>A change of a stat as the master tables define it; whoever applies it adds the source.</summary>
public readonly struct StatModifyData(EStat stat, EModifierType modifierType, float value)
{
    public readonly EStat stat = stat;
    public readonly EModifierType modifierType = modifierType;
    public readonly float value = value;
}

/// <summary>One number that gear, talents and buffs can change: min(MaxValue, flat total x (1 + percent total)).</summary>
public sealed class Stat
{
    private readonly List<StatModifier> _modifiers = [];
    private float _value;
    private float _originValue;
    private bool _isDirty;
    private float _flat;
    private float _percentAdd;

    /// <summary>Takes effect at the next recomputation.</summary>
    public float MaxValue { get; set; } = float.PositiveInfinity;

    public float Value
    {
        get
        {
            if (_isDirty)
                CalculateValue();
            return _value;
        }
    }

    public float Flat
    {
        get
        {
            if (_isDirty)
                CalculateValue();
            return _flat;
        }
    }

    public float PercentAdd
    {
        get
        {
            if (_isDirty)
                CalculateValue();
            return _percentAdd;
        }
    }

    internal List<StatModifier> Modifiers => _modifiers;

    public void AddModifier(StatModifier modifier)
    {
        _modifiers.Add(modifier);
        _isDirty = true;
    }

    public bool RemoveAllModifiersBySource(object? source)
    {
        // Compacted by hand: RemoveAll would allocate a closure on every buff that runs out.
        var kept = 0;
        for (var i = 0; i < _modifiers.Count; i++)
        {
            var modifier = _modifiers[i];
            if (!ReferenceEquals(modifier.source, source))
                _modifiers[kept++] = modifier;
        }
        var removed = _modifiers.Count - kept;
        _modifiers.RemoveRange(kept, removed);
        _isDirty = true;
        return removed > 0;
    }

    public void CalculateValue()
    {
        var flat = 0f;
        var percent = 0f;
        for (var i = 0; i < _modifiers.Count; i++)
        {
            var modifier = _modifiers[i];
            if (modifier.modifierType == EModifierType.Flat)
                flat += modifier.value;
            else if (modifier.modifierType == EModifierType.PercendAdd)
                percent += modifier.value;
        }
        _flat = flat;
        _percentAdd = percent;
        _isDirty = false;
        _originValue = flat * (1f + percent);
        // Written so that a NaN total falls back to the cap.
        _value = _originValue < MaxValue ? _originValue : MaxValue;
    }
}
