namespace Bramwick.Quest;

public enum EInputType
{
    Add = 0,

    /// <summary>Raises the value to the given one.</summary>
    Set = 1,
}

/// <summary>Something the player did that a quest may ask for.</summary>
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
