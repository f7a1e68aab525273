namespace HVT;

/// <summary>A bar that fills up by itself as the seconds pass. Nobody uses it yet.</summary>
public sealed class WorkItem(float totalWork, float currentWork)
{
    public float TotalWork = totalWork;

    public WorkItem(float totalWork) : this(totalWork, 0) { }

    public float CurrentWork { get; set; } = currentWork;

    /// <summary>How far it fills in a second.</summary>
    public float WorkSpeed { get; set; } = 1;

    /// <summary>It was filled before its time.</summary>
    public bool IsCompleted { get; private set; }

    public float RemainWork => TotalWork - CurrentWork;

    public bool IsDone => TotalWork <= CurrentWork;

    public float Progress => CurrentWork / TotalWork;

    /// <returns>Whether it is full.</returns>
    public bool Update(float seconds)
    {
        if (IsCompleted)
            return true;
        CurrentWork += WorkSpeed * seconds;
        if (!IsDone)
            return false;
        CurrentWork = TotalWork;
        WorkManager.TriggerWorkEvent(EWorkEvent.OnWorkDone, this);
        return true;
    }

    public void Complete()
    {
        IsCompleted = true;
        CurrentWork = TotalWork;
        WorkManager.TriggerWorkEvent(EWorkEvent.OnWorkCompleted, this);
    }
}
