using Bramwick.ActionTool.Data;

namespace Bramwick.ActionTool;

/// <summary>
/// Plays actions: timelines with tracks for animation, effects and game events. One action runs at a time, in scaled
/// time. Also creates the actor's model.
/// </summary>
public class Actor : Component
{
    private readonly Dictionary<string, PlayableAction> m_actionDataDictionary = [];
    private ActorData? _data;
    private PlayableAction? _current;
    private int m_animationEventIndex;
    private int m_artEventIndex;
    private int m_gameDesignEventIndex;
    private float m_time;
    private Action? m_onActionDone;
    private bool _isLooping;

    public RendererBase? Renderer { get; private set; }

    public string? CurrentActionName => _current?.Data.Name;

    /// <summary>Sets the actor data and replaces the model. An action in progress continues.</summary>
    public virtual void InitActorData(ActorData data)
    {
        DestroyRenderer();
        var template = ActionToolResourceManager.Instance.GetCachedAssetOrNull(data.RendererName)
            ?? throw new InvalidOperationException($"{Object.Name}: there is no model template \"{data.RendererName}\".");
        var model = ResourceManager.Instantiate(template, Object);
        model.LocalPosition = default;
        model.LocalScale = System.Numerics.Vector2.One;
        Renderer = model.Get<RendererBase>();
        if (data == _data)
            return; // same data as before, e.g. a pooled monster of the same type: the actions can be reused
        _data = data;
        m_actionDataDictionary.Clear();
        foreach (var action in data.ActionDataList)
            m_actionDataDictionary[action.Name] = new PlayableAction(action);
    }

    public void DestroyRenderer()
    {
        if (Renderer.IsAlive())
            ResourceManager.Destroy(Renderer.Object);
        Renderer = null;
    }

    public ActionData? GetActionData(string name) => m_actionDataDictionary.GetValueOrDefault(name)?.Data;

    /// <summary>Plays an action, then calls <paramref name="onDone"/>. Returns null if the name is unknown.</summary>
    public virtual ActionData? PlayAction(string name, Action? onDone = null)
    {
        if (!m_actionDataDictionary.TryGetValue(name, out var action))
        {
            Log.Warning("Actor", name + " 이름을 가진 Action을 찾을 수 없습니다.");
            return null;
        }
        Play(action, onDone, loop: false);
        return action.Data;
    }

    /// <summary>Repeats an action until another one is played.</summary>
    public void PlayLoopAction(string name)
    {
        if (m_actionDataDictionary.TryGetValue(name, out var action))
            Play(action, null, loop: true);
        else
            Log.Warning("Actor", name + " 이름을 가진 Action을 찾을 수 없습니다.");
    }

    private void Play(PlayableAction action, Action? onDone, bool loop)
    {
        ClearAction();
        action.Setup();
        (_current, m_onActionDone, _isLooping) = (action, onDone, loop);
        m_time = 0;
        m_animationEventIndex = m_artEventIndex = m_gameDesignEventIndex = 0;
        UpdateTime(0);
    }

    public virtual void ClearAction() => (_current, m_onActionDone, _isLooping) = (null, null, false);

    /// <summary>Finds an effect of the current action by its tag, even if the effect hasn't started yet.</summary>
    public EffectEvent? FindEventWithTag(EEventTag tag)
    {
        foreach (var timelineEvent in _current?.ArtEvents ?? [])
            if (timelineEvent is EffectEvent effect && effect.Tag == tag)
                return effect;
        return null;
    }

    public void GetMarkers(List<CustomMarkerEvent> markers)
    {
        markers.Clear();
        foreach (var timelineEvent in _current?.GameDesignEvents ?? [])
            if (timelineEvent is CustomMarkerEvent marker)
                markers.Add(marker);
    }

    public CustomMarkerEvent? FindMarker(EMarkerType signal)
    {
        foreach (var timelineEvent in _current?.GameDesignEvents ?? [])
            if (timelineEvent is CustomMarkerEvent marker && marker.signal == signal)
                return marker;
        return null;
    }

    protected override void OnUpdate() => UpdateTime(Time.Delta);

    public void UpdateTime(float step)
    {
        m_time += step;
        if (_current is not { } action)
            return;
        Renderer?.UpdateTime(step);
        StartDueEvents(action, action.AnimationEvents, ref m_animationEventIndex);
        StartDueEvents(action, action.ArtEvents, ref m_artEventIndex);
        StartDueEvents(action, action.GameDesignEvents, ref m_gameDesignEventIndex);
        if (_current != action || m_time < action.Data.Duration)
            return;
        if (_isLooping)
        {
            // An action without a duration restarts in the next frame. Restarting it now would cause infinite recursion.
            if (action.Data.Duration > 0 || step > 0)
                Play(action, null, loop: true);
            return;
        }
        var onDone = m_onActionDone;
        ClearAction();
        onDone?.Invoke();
    }

    /// <summary>Starts all events that are due. Stops if one of them has started another action.</summary>
    private void StartDueEvents(PlayableAction action, EventBase[] events, ref int next)
    {
        while (_current == action && next < events.Length && m_time >= events[next].Data.Time)
        {
            var timelineEvent = events[next++];
            if (!timelineEvent.Data.Disable)
                timelineEvent.Start(this);
        }
    }

    /// <summary>An action with its events, which are reused each time it is played.</summary>
    private sealed class PlayableAction(ActionData data)
    {
        private bool _isFirstUse = true;

        public ActionData Data { get; } = data;
        public EventBase[] AnimationEvents { get; private set; } = [];
        public EventBase[] ArtEvents { get; private set; } = [];
        public EventBase[] GameDesignEvents { get; private set; } = [];

        public void Setup()
        {
            if (_isFirstUse)
            {
                _isFirstUse = false;
                (AnimationEvents, ArtEvents, GameDesignEvents) = (CreateEvents(Data.Animations), CreateEvents(Data.ArtData), CreateEvents(Data.GameDesignData));
                return;
            }
            ResetEvents(AnimationEvents);
            ResetEvents(ArtEvents);
            ResetEvents(GameDesignEvents);
        }

        private static EventBase[] CreateEvents(EventData[] records)
        {
            var events = new EventBase[records.Length];
            for (var i = 0; i < records.Length; i++)
                (events[i] = EventFactory.CreateEvent(records[i].EventTypeIndex)!).Setup(records[i]);
            return events;
        }

        private static void ResetEvents(EventBase[] events)
        {
            foreach (var timelineEvent in events)
                timelineEvent.Setup(timelineEvent.Data);
        }
    }
}
