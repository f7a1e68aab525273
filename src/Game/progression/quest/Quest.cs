namespace Bramwick.Quest;

/// <summary>What a quest may carry. Whoever completes the quest grants it.</summary>
public abstract class Reward
{
    public abstract void Receive();
}

/// <summary>Conditions that have to be met, each at some time.</summary>
public sealed class Quest
{
    public int QuestId { get; init; }

    /// <summary>Completes itself as soon as everything is done.</summary>
    public bool IsAutoComplete { get; init; }

    public bool IsCompleted { get; private set; }
    public QuestCondition[] Conditions { get; private set; } = [];
    public Reward?[] Rewards { get; private set; } = [];

    public void Initialize(QuestCondition[] conditions, Reward?[] rewards)
    {
        (Conditions, Rewards) = (conditions, rewards);
        foreach (var condition in conditions)
            condition.Init(this);
    }

    public bool IsAllConditionCompleted() => Array.TrueForAll(Conditions, static condition => condition.IsCompleted);

    public void OnConditionComplete(QuestCondition condition)
    {
        if (IsAutoComplete && IsAllConditionCompleted())
            Complete();
    }

    /// <summary>Happens once.</summary>
    public void Complete()
    {
        if (IsCompleted)
            return;
        IsCompleted = true;
        QuestManager.TriggerQuestEvent(EQuestEvent.Reward, this);
        QuestManager.Instance?.Remove(this);
        QuestManager.TriggerQuestEvent(EQuestEvent.QuestComplete, this);
    }
}
