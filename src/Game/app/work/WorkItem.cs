namespace HVT;

/// <summary>Something in the game that gets ready by itself as time passes.</summary>
public sealed class WorkItem(float totalWork, float currentWork)
{
    public float TotalWork = totalWork;

    public WorkItem(float totalWork) : this(totalWork, 0) { }

    public float CurrentWork { get; set; } = currentWork;

    /// <summary>How much gets ready in a second.</summary>
    public float WorkSpeed { get; set; } = 1;

    /// <summary>The player did not wait for it.</summary>
    public bool IsCompleted { get; private set; }

    public float RemainWork => TotalWork - CurrentWork;

    public bool IsDone => TotalWork <= CurrentWork;

    public float Progress => CurrentWork / TotalWork;

    /// <returns>Whether it is ready.</returns>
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
