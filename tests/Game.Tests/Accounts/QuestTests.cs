/*
 * Tests quests and their conditions without a player or a server. A quest is built in code,
 * accepted by a QuestManager and moved on by inputs. Listeners write the name of the event and the
 * quest's id to _events, so a test compares what was raised, and in which order, as plain text.
 * The listeners are registered statically, so Dispose has to remove them before the next test.
 */
using Bramwick.Quest;

namespace Emberwatch.Game.Tests.Accounts;

public sealed class QuestTests : IDisposable
{
    private readonly List<string> _events = [];
    private readonly QuestManager _manager = QuestManager.CreateInstance(new EmptyQuestFactory());

    public QuestTests()
    {
        foreach (var questEvent in Enum.GetValues<EQuestEvent>())
            QuestManager.AddQuestEvent(questEvent, CreateListener(questEvent));
    }

    public void Dispose()
    {
        foreach (var (questEvent, listener) in _listeners)
            QuestManager.RemoveQuestEvent(questEvent, listener);
        QuestManager.DestroyInstance();
    }

    /// <summary>
    /// Keeps the delegates, because removing a listener needs the one that was added. Field
    /// initializers run before the constructor's body, so CreateListener can already fill it.
    /// </summary>
    private readonly Dictionary<EQuestEvent, Action<Quest>> _listeners = [];

    /// <summary>
    /// Set only raises the value: 5 on top of 5 raises no event, and 12 is kept as it is although
    /// the target is 10.
    /// </summary>
    [Theory]
    [InlineData(EInputType.Add, 2, 7, "ConditionValueChanged 1")]
    [InlineData(EInputType.Add, 5, 10, "ConditionValueChanged 1, ConditionComplete 1")]
    [InlineData(EInputType.Add, -1, 4, "ConditionValueChanged 1")]
    [InlineData(EInputType.Set, 5, 5, "")]
    [InlineData(EInputType.Set, 12, 12, "ConditionValueChanged 1, ConditionComplete 1")]
    public void Progress_is_added_to_the_current_value_or_sets_a_higher_one(EInputType type, long value, long result, string events)
    {
        var quest = AcceptQuest(1, current: 5, target: 10);
        _manager.UpdateQuestProgress(new QuestConditionInput_Default(6, type, value));
        // The condition was created with 6, so an input for 7 must change nothing. If both
        // counted, adding 2 would give 9 instead of 7.
        _manager.UpdateQuestProgress(new QuestConditionInput_Default(7, type, value));
        Assert.Equal((result, events), (quest.Conditions[0].CurrentValue, string.Join(", ", _events)));
    }

    [Fact]
    public void A_fulfilled_condition_stays_fulfilled_and_a_quest_completes_once()
    {
        var quest = AcceptQuest(1, current: 0, target: 1);
        quest.Conditions[0].AddValue(1);
        // Takes back the value but not the fact that the condition was once fulfilled, so the
        // quest can still be completed.
        quest.Conditions[0].ResetValue();
        Assert.True(quest.IsAllConditionCompleted() && !quest.Conditions[0].IsSatisfyCondition);
        _events.Clear();
        quest.Complete();
        quest.Complete();
        _manager.UpdateQuestProgress(new QuestConditionInput_Default(6, EInputType.Add, 1));
        Assert.Equal(["Reward 1", "QuestComplete 1"], _events);
        Assert.Null(_manager.GetQuestOrNull(1));
    }

    [Fact]
    public void The_newest_quest_is_updated_first_and_can_complete_during_the_update()
    {
        AcceptQuest(1, current: 0, target: 1, auto: true);
        AcceptQuest(2, current: 0, target: 2);
        AcceptQuest(3, current: 0, target: 1, auto: true);
        // This one input completes quests 3 and 1 and leaves quest 2 at 1 of 2. Quest 3 leaves the
        // active quests during the update, and the other two must still be reached.
        _manager.UpdateQuestProgress(new QuestConditionInput_Default(6, EInputType.Add, 1));
        Assert.Equal([3, 2, 1], _events.Where(static it => it.StartsWith("ConditionValueChanged", StringComparison.Ordinal)).Select(static it => it[^1] - '0'));
        Assert.Equal(2, _manager.GetAllActiveQuests().Single().QuestId);
    }

    /// <summary>
    /// Accepts the quest twice to check that the second time raises no event. Needs an empty
    /// _events and leaves it empty, so tests see only what happens afterwards.
    /// </summary>
    private Quest AcceptQuest(int id, long current, long target, bool auto = false)
    {
        var quest = new Quest { QuestId = id, IsAutoComplete = auto };
        quest.Initialize([new QuestCondition_Default(6, target, current)], []);
        _manager.AcceptQuest(quest);
        _manager.AcceptQuest(quest);
        Assert.Equal([$"QuestAccept {id}"], _events);
        _events.Clear();
        return quest;
    }

    private Action<Quest> CreateListener(EQuestEvent questEvent) => _listeners[questEvent] = quest => _events.Add($"{questEvent} {quest.QuestId}");

    private sealed class EmptyQuestFactory : QuestFactory
    {
        public override Quest? GenerateQuestOrNull(int questId) => null;
    }
}
