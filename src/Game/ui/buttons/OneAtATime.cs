namespace HVT;

/// <summary>Lets a tap's work run to its end before another tap on the same thing begins it again. Other things don't wait for it.</summary>
public sealed class OneAtATime
{
    private readonly HashSet<object> _underWay = [];

    public bool Busy => _underWay.Count > 0;

    /// <param name="about">The thing; left out when there is only one.</param>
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
