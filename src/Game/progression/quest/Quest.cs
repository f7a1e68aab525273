namespace Bramwick.Quest;

/// <summary>A reward of a quest. <see cref="Quest.Complete"/> doesn't grant the reward; its caller has to.</summary>
public abstract class Reward
{
    public abstract void Receive();
}

/// <summary>A quest with one or more conditions. They don't have to be met at the same time.</summary>
public sealed class Quest
{
    public int QuestId { get; init; }

    /// <summary>Whether the quest completes itself as soon as all conditions are met.</summary>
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

    /// <summary>Completes the quest and notifies the listeners. Does nothing if it is already completed.</summary>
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
