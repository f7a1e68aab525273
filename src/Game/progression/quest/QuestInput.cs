namespace Bramwick.Quest;

public enum EInputType
{
    Add = 0,

    /// <summary>Raises the progress to this value. Lower values are ignored.</summary>
    Set = 1,
}

/// <summary>An action or achievement of the player that quest conditions can count.</summary>
public interface IQuestConditionInput
{
    int ConditionType { get; }
    EInputType InputType { get; }
    long Value { get; }
}

public sealed class QuestConditionInput_Default(int conditionType, EInputType inputType, long value) : IQuestConditionInput
{
    public int ConditionType { get; set; } = conditionType;
    public EInputType InputType { get; set; } = inputType;
    public long Value { get; set; } = value;
}
