namespace HVT;

/// <summary>A timed task that progresses at a constant speed. Currently unused.</summary>
public sealed class WorkItem(float totalWork, float currentWork)
{
    public float TotalWork = totalWork;

    public WorkItem(float totalWork) : this(totalWork, 0) { }

    public float CurrentWork { get; set; } = currentWork;

    /// <summary>Progress per second, in the unit of <see cref="TotalWork"/>.</summary>
    public float WorkSpeed { get; set; } = 1;

    /// <summary>Whether <see cref="Complete"/> was called. Stays false if the item finishes normally.</summary>
    public bool IsCompleted { get; private set; }

    public float RemainWork => TotalWork - CurrentWork;

    public bool IsDone => TotalWork <= CurrentWork;

    public float Progress => CurrentWork / TotalWork;

    /// <returns>Whether the work is complete.</returns>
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
