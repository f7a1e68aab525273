namespace HVT;

public enum EWorkEvent
{
    /// <summary>A work item has finished normally, by reaching its total.</summary>
    OnWorkDone = 0,

    /// <summary>A work item was finished early by a call of <see cref="WorkItem.Complete"/>.</summary>
    OnWorkCompleted = 1,
}

/// <summary>Updates every <see cref="WorkItem"/> once a frame, in all scenes. Currently unused.</summary>
public sealed class WorkManager : Component
{
    private static readonly Dictionary<EWorkEvent, List<Action<WorkItem>>> _actionDic = [];
    private static WorkManager? _instance;

    private readonly List<WorkItem> m_works = [];

    public static WorkManager Instance
    {
        get
        {
            if (_instance.IsAlive())
                return _instance;
            var host = new SceneObject("Work Manager");
            Scenes.Persist(host);
            return _instance = host.Add<WorkManager>();
        }
    }

    public void AddWork(WorkItem work) => m_works.Add(work);

    public bool RemoveWork(WorkItem work) => m_works.Remove(work);

    public bool IsWorking(WorkItem work) => m_works.Contains(work);

    public void Update(float tick)
    {
        for (var i = m_works.Count - 1; i >= 0; i--)
            // Check i again, because event handlers called by Update can remove items.
            if (i < m_works.Count && m_works[i] is var work && work.Update(tick))
                m_works.Remove(work);
    }

    public static void AddWorkEvent(EWorkEvent type, Action<WorkItem> handler)
    {
        if (!_actionDic.TryGetValue(type, out var handlers))
            _actionDic.Add(type, handlers = []);
        handlers.Add(handler);
    }

    public static void RemovWorkEvent(EWorkEvent type, Action<WorkItem> handler) => _actionDic.GetValueOrDefault(type)?.Remove(handler);

    public static void TriggerWorkEvent(EWorkEvent type, WorkItem work)
    {
        foreach (var handler in _actionDic.GetValueOrDefault(type) ?? [])
            handler(work);
    }

    protected override void OnUpdate() => Update(Time.Delta);
}
