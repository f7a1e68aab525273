namespace HVT;

/// <summary>
/// Prevents repeated clicks from running the same work twice. While work on an object is running, further calls for that
/// object are ignored.
/// </summary>
public sealed class OneAtATime
{
    private readonly HashSet<object> _underWay = [];

    public bool Busy => _underWay.Count > 0;

    /// <param name="about">The object that the work applies to. Not needed if there is only one.</param>
    public void Run(Func<Task> work, object? about = null) => RunAsync(work, about ?? this).Forget();

    private async Task RunAsync(Func<Task> work, object about)
    {
        if (!_underWay.Add(about))
            return;
        try
        {
            await work();
        }
        finally
        {
            _underWay.Remove(about);
        }
    }
}
