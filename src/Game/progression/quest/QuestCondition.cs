namespace Bramwick.Quest;

/// <summary>Something to be done so and so often. Once its target was reached it counts as completed, whatever its value does later.</summary>
public abstract class QuestCondition(int conditionType, long targetValue)
{
    protected QuestCondition(int conditionType, long targetValue, long currentValue) : this(conditionType, targetValue)
    {
        CurrentValue = currentValue;
        IsCompleted = IsSatisfyCondition;
    }

    public int ConditionType { get; } = conditionType;
    public Quest Quest { get; private set; } = null!;
    public long CurrentValue { get; private set; }
    public long TargetValue { get; } = targetValue;
    public bool IsCompleted { get; private set; }
    public bool IsSatisfyCondition => CurrentValue >= TargetValue;

    /// <summary>From 0 to 1.</summary>
    public float Progress => Math.Clamp((float)CurrentValue / TargetValue, 0, 1);

    public void Init(Quest quest) => Quest = quest;

    public virtual void HandleInput(IQuestConditionInput input) { }

    public virtual void OnAccept() { }

    public virtual void OnRemove() { }

    public void SetValue(long value, bool ignoreLowerValue)
    {
        if (ignoreLowerValue && CurrentValue >= value)
            return;
        CurrentValue = value;
        var completedNow = !IsCompleted && IsSatisfyCondition;
        IsCompleted |= completedNow;
        QuestManager.TriggerQuestEvent(EQuestEvent.ConditionValueChanged, Quest);
        if (!completedNow)
            return;
        QuestManager.TriggerQuestEvent(EQuestEvent.ConditionComplete, Quest);
        Quest.OnConditionComplete(this);
    }

    public void AddValue(long value) => SetValue(unchecked(CurrentValue + value), false);

    public void ResetValue() => SetValue(0, false);
}

/// <summary>A condition that hears inputs of one class.</summary>
public abstract class QuestCondition<TInput> : QuestCondition where TInput : IQuestConditionInput
{
    protected QuestCondition(int conditionType, long targetValue) : base(conditionType, targetValue) { }

    protected QuestCondition(int conditionType, long targetValue, long currentValue) : base(conditionType, targetValue, currentValue) { }

    public override void HandleInput(IQuestConditionInput input)
    {
        if (input.ConditionType != ConditionType || !IsTarget((TInput)input))
            return;
        if (input.InputType == EInputType.Add)
            AddValue(input.Value);
        else if (input.InputType == EInputType.Set)
            SetValue(input.Value, ignoreLowerValue: true);
    }

    /// <summary>Whether an input of the right type concerns this condition.</summary>
    public abstract bool IsTarget(TInput input);
}

/// <summary>Every input of its type counts.</summary>
public sealed class QuestCondition_Default : QuestCondition<QuestConditionInput_Default>
{
    public QuestCondition_Default(int conditionType, long targetValue) : base(conditionType, targetValue) { }

    public QuestCondition_Default(int conditionType, long targetValue, long currentValue) : base(conditionType, targetValue, currentValue) { }

    public override bool IsTarget(QuestConditionInput_Default input) => true;
}
