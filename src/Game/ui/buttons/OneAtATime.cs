namespace HVT;

/// <summary>Lets a tap's work run to its end before another tap begins it again.</summary>
public sealed class OneAtATime
{
    public bool Busy { get; private set; }

    public void Run(Func<Task> work) => RunAsync(work).Forget();

    private async Task RunAsync(Func<Task> work)
    {
        if (Busy)
            return;
        Busy = true;
        try
        {
            await work();
        }
        finally
        {
            Busy = false;
        }
    }
}
