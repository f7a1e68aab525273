using Bramwick.Quest;

namespace Emberwatch.Game.Tests.Accounts;

public sealed class QuestTests : IDisposable
{
    private readonly List<string> _heard = [];
    private readonly QuestManager _manager = QuestManager.CreateInstance(new Nothing());

    public QuestTests()
    {
        foreach (var questEvent in Enum.GetValues<EQuestEvent>())
            QuestManager.AddQuestEvent(questEvent, Listener(questEvent));
    }

    public void Dispose()
    {
        foreach (var (questEvent, listener) in _listeners)
            QuestManager.RemoveQuestEvent(questEvent, listener);
        QuestManager.DestroyInstance();
    }

    private readonly Dictionary<EQuestEvent, Action<Quest>> _listeners = [];

    [Theory]
    [InlineData(EInputType.Add, 2, 7, "ConditionValueChanged 1")]
    [InlineData(EInputType.Add, 5, 10, "ConditionValueChanged 1, ConditionComplete 1")]
    [InlineData(EInputType.Add, -1, 4, "ConditionValueChanged 1")]
    [InlineData(EInputType.Set, 5, 5, "")]
    [InlineData(EInputType.Set, 12, 12, "ConditionValueChanged 1, ConditionComplete 1")]
    public void An_input_adds_to_the_value_or_raises_it(EInputType type, long value, long result, string events)
    {
        var quest = Accept(1, current: 5, target: 10);
        _manager.UpdateQuestProgress(new QuestConditionInput_Default(6, type, value));
        _manager.UpdateQuestProgress(new QuestConditionInput_Default(7, type, value));
        Assert.Equal((result, events), (quest.Conditions[0].CurrentValue, string.Join(", ", _heard)));
    }

    [Fact]
    public void What_was_done_once_stays_done_and_a_quest_completes_once()
    {
        var quest = Accept(1, current: 0, target: 1);
        quest.Conditions[0].AddValue(1);
        quest.Conditions[0].ResetValue();
        Assert.True(quest.IsAllConditionCompleted() && !quest.Conditions[0].IsSatisfyCondition);
        _heard.Clear();
        quest.Complete();
        quest.Complete();
        _manager.UpdateQuestProgress(new QuestConditionInput_Default(6, EInputType.Add, 1));
        Assert.Equal(["Reward 1", "QuestComplete 1"], _heard);
        Assert.Null(_manager.GetQuestOrNull(1));
    }

    [Fact]
    public void The_youngest_quest_hears_first_and_may_end_while_the_others_wait()
    {
        Accept(1, current: 0, target: 1, auto: true);
        Accept(2, current: 0, target: 2);
        Accept(3, current: 0, target: 1, auto: true);
        _manager.UpdateQuestProgress(new QuestConditionInput_Default(6, EInputType.Add, 1));
        Assert.Equal([3, 2, 1], _heard.Where(static it => it.StartsWith("ConditionValueChanged", StringComparison.Ordinal)).Select(static it => it[^1] - '0'));
        Assert.Equal(2, _manager.GetAllActiveQuests().Single().QuestId);
    }

    private Quest Accept(int id, long current, long target, bool auto = false)
    {
        var quest = new Quest { QuestId = id, IsAutoComplete = auto };
        quest.Initialize([new QuestCondition_Default(6, target, current)], []);
        _manager.AcceptQuest(quest);
        _manager.AcceptQuest(quest);
        Assert.Equal([$"QuestAccept {id}"], _heard);
        _heard.Clear();
        return quest;
    }

    private Action<Quest> Listener(EQuestEvent questEvent) => _listeners[questEvent] = quest => _heard.Add($"{questEvent} {quest.QuestId}");

    private sealed class Nothing : QuestFactory
    {
        public override Quest? GenerateQuestOrNull(int questId) => null;
    }
}
