/*
 * Tracks a number against a target and reports changes to the quest system. Inputs arrive from
 * QuestManager through HandleInput; the generic class filters them, then adds to the value or
 * raises it. Changes after construction go through SetValue, which raises the events and tells the
 * owning quest when the target is first reached. Init has to set that owner beforehand, because
 * SetValue passes it to the listeners.
 */
namespace Bramwick.Quest;

/// <summary>A quest condition: a value that has to reach a target. Stays completed even if the value drops again.</summary>
public abstract class QuestCondition(int conditionType, long targetValue)
{
    protected QuestCondition(int conditionType, long targetValue, long currentValue) : this(conditionType, targetValue)
    {
        // Raises no events, as no owner is set yet. A condition that starts at its target is
        // completed at once, so SetValue doesn't report its completion later.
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

    /// <summary>
    /// Runs before the condition starts to get inputs and before QuestAccept is raised.
    /// </summary>
    public virtual void OnAccept() { }

    public virtual void OnRemove() { }

    public void SetValue(long value, bool ignoreLowerValue)
    {
        if (ignoreLowerValue && CurrentValue >= value)
            return;
        CurrentValue = value;
        // Updated before the events, so that listeners already see the completed state. With a
        // target of 10, going from 8 to 12 raises both events; a later drop to 0 and a return to
        // 10 raise ConditionValueChanged alone.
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

/// <summary>A condition for inputs of type <typeparamref name="TInput"/>.</summary>
public abstract class QuestCondition<TInput> : QuestCondition where TInput : IQuestConditionInput
{
    protected QuestCondition(int conditionType, long targetValue) : base(conditionType, targetValue) { }

    protected QuestCondition(int conditionType, long targetValue, long currentValue) : base(conditionType, targetValue, currentValue) { }

    public override void HandleInput(IQuestConditionInput input)
    {
        // The condition type is compared first, because the cast throws for an input of another
        // class.
        if (input.ConditionType != ConditionType || !IsTarget((TInput)input))
            return;
        if (input.InputType == EInputType.Add)
            AddValue(input.Value);
        else if (input.InputType == EInputType.Set)
            SetValue(input.Value, ignoreLowerValue: true);
    }

    /// <summary>Whether the input counts for this condition.</summary>
    public abstract bool IsTarget(TInput input);
}

/// <summary>A condition that accepts every input of its condition type.</summary>
public sealed class QuestCondition_Default : QuestCondition<QuestConditionInput_Default>
{
    public QuestCondition_Default(int conditionType, long targetValue) : base(conditionType, targetValue) { }

    public QuestCondition_Default(int conditionType, long targetValue, long currentValue) : base(conditionType, targetValue, currentValue) { }

    public override bool IsTarget(QuestConditionInput_Default input) => true;
}
