namespace HVT;

public enum EModifierType
{
    Flat = 0,
    PercendAdd = 1,
}

/// <summary>
/// A change applied to a stat. To remove it by its source, pass the same object: sources are compared by reference.
/// </summary>
public readonly struct StatModifier(float value, EModifierType modifierType, object? source)
{
    public readonly float value = value;
    public readonly EModifierType modifierType = modifierType;
    public readonly object? source = source;
}

/// <summary>A stat change as defined in the data tables. Unlike a <see cref="StatModifier"/>, it has no source.</summary>
public readonly struct StatModifyData(EStat stat, EModifierType modifierType, float value)
{
    public readonly EStat stat = stat;
    public readonly EModifierType modifierType = modifierType;
    public readonly float value = value;
}

/// <summary>A stat value with modifiers: min(MaxValue, sum of flat modifiers x (1 + sum of percentage modifiers)).</summary>
public sealed class Stat
{
    private readonly List<StatModifier> _modifiers = [];
    private float _value;
    private float _originValue;
    private bool _isDirty;
    private float _flat;
    private float _percentAdd;

    /// <summary>Upper limit of <see cref="Value"/>. Doesn't change a value that is already calculated.</summary>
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
        // Compacts the list in place: RemoveAll would allocate a closure each time a buff expires.
        var keptCount = 0;
        for (var i = 0; i < _modifiers.Count; i++)
        {
            var modifier = _modifiers[i];
            if (!ReferenceEquals(modifier.source, source))
                _modifiers[keptCount++] = modifier;
        }
        var removedCount = _modifiers.Count - keptCount;
        _modifiers.RemoveRange(keptCount, removedCount);
        _isDirty = true;
        return removedCount > 0;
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
        // Not Math.Min, which would return NaN if the total is NaN. Here, the value becomes MaxValue.
        _value = _originValue < MaxValue ? _originValue : MaxValue;
    }
}
