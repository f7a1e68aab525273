namespace Bramwick.Quest;

public enum EQuestEvent
{
    QuestAccept = 0,
    ConditionValueChanged = 1,
    ConditionComplete = 2,
    Reward = 3,
    QuestComplete = 4,
}

/// <summary>Creates quests from game-specific data.</summary>
public abstract class QuestFactory
{
    /// <summary>Creates a quest. It only becomes active with <see cref="QuestManager.AcceptQuest"/>.</summary>
    public abstract Quest? GenerateQuestOrNull(int questId);
}

/// <summary>
/// Manages the active quests and passes the player's actions to their conditions. Listeners are static and outlive the instance.
/// </summary>
public sealed class QuestManager(QuestFactory factory)
{
    private static readonly Dictionary<EQuestEvent, List<Action<Quest>>> s_listeners = [];

    private readonly List<Quest> _activeQuests = [];
    private readonly Dictionary<int, List<QuestCondition>> _questConditions = [];

    public static QuestManager? Instance { get; private set; }

    public static QuestManager CreateInstance(QuestFactory factory) => Instance = new QuestManager(factory);

    public static void DestroyInstance() => Instance = null;

    public static void AddQuestEvent(EQuestEvent questEvent, Action<Quest> callback)
    {
        if (!s_listeners.TryGetValue(questEvent, out var listeners))
            s_listeners.Add(questEvent, listeners = []);
        listeners.Add(callback);
    }

    public static void RemoveQuestEvent(EQuestEvent questEvent, Action<Quest> callback)
    {
        if (s_listeners.TryGetValue(questEvent, out var listeners))
            listeners.Remove(callback);
    }

    /// <summary>Notifies the listeners in the order of their registration.</summary>
    public static void TriggerQuestEvent(EQuestEvent questEvent, Quest quest)
    {
        if (!s_listeners.TryGetValue(questEvent, out var listeners))
            return;
        for (var i = 0; i < listeners.Count; i++)
            listeners[i](quest);
    }

    public Quest? CreateQuestOrNull(int questId) => factory.GenerateQuestOrNull(questId);

    public Quest? GetQuestOrNull(int questId) => _activeQuests.Find(quest => quest.QuestId == questId);

    public IReadOnlyList<Quest> GetAllActiveQuests() => _activeQuests;

    public void AcceptQuest(Quest quest)
    {
        if (_activeQuests.Contains(quest))
            return;
        _activeQuests.Add(quest);
        foreach (var condition in quest.Conditions)
        {
            if (!_questConditions.TryGetValue(condition.ConditionType, out var conditions))
                _questConditions.Add(condition.ConditionType, conditions = []);
            condition.OnAccept();
            conditions.Add(condition);
        }
        TriggerQuestEvent(EQuestEvent.QuestAccept, quest);
    }

    /// <summary>Removes a quest without notifying the listeners.</summary>
    public void Remove(Quest quest)
    {
        _activeQuests.Remove(quest);
        foreach (var condition in quest.Conditions)
            if (_questConditions.TryGetValue(condition.ConditionType, out var conditions))
            {
                conditions.Remove(condition);
                condition.OnRemove();
            }
    }

    /// <summary>
    /// Passes an input to the conditions of its type. Iterates backwards, because event listeners may add or remove quests during
    /// the loop.
    /// </summary>
    public void UpdateQuestProgress(IQuestConditionInput input)
    {
        if (!_questConditions.TryGetValue(input.ConditionType, out var conditions))
            return;
        for (var i = conditions.Count - 1; i >= 0; i--)
            if (i < conditions.Count)
                conditions[i].HandleInput(input);
    }

    /// <summary>Removes all quests without notifying the listeners.</summary>
    public void Clear()
    {
        _activeQuests.Clear();
        _questConditions.Clear();
    }
}
