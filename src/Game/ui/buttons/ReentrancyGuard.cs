namespace HVT;

/// <summary>
/// Prevents repeated clicks from running the same work twice. While work on an object is running, further calls for that
/// object are ignored.
/// </summary>
public sealed class ReentrancyGuard
{
    private readonly HashSet<object> _runningSubjects = [];

    public bool IsBusy => _runningSubjects.Count > 0;

    /// <param name="subject">The object that the work applies to. Not needed if there is only one.</param>
    public void Run(Func<Task> work, object? subject = null) => RunAsync(work, subject ?? this).Forget();

    private async Task RunAsync(Func<Task> work, object subject)
    {
        if (!_runningSubjects.Add(subject))
            return;
        try
        {
            await work();
        }
        finally
        {
            _runningSubjects.Remove(subject);
        }
    }
}
