namespace Bramwick.Quest;

public enum EQuestEvent
{
    QuestAccept = 0,
    ConditionValueChanged = 1,
    ConditionComplete = 2,
    Reward = 3,
    QuestComplete = 4,
}

/// <summary>Builds quests from the game's own data.</summary>
public abstract class QuestFactory
{
    /// <summary>A new quest that nobody has accepted yet.</summary>
    public abstract Quest? GenerateQuestOrNull(int questId);
}

/// <summary>Keeps the quests that are under way, and hands them what the player does. Listeners stay when the manager is replaced.</summary>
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

    /// <summary>First registered, first told.</summary>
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

    /// <summary>Gives a quest up; nobody is told.</summary>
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

    /// <summary>The youngest quests hear of it first. Quests may end or begin meanwhile.</summary>
    public void UpdateQuestProgress(IQuestConditionInput input)
    {
        if (!_questConditions.TryGetValue(input.ConditionType, out var conditions))
            return;
        for (var i = conditions.Count - 1; i >= 0; i--)
            if (i < conditions.Count)
                conditions[i].HandleInput(input);
    }

    /// <summary>Forgets all quests, and nobody is told.</summary>
    public void Clear()
    {
        _activeQuests.Clear();
        _questConditions.Clear();
    }
}
