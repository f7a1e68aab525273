namespace Emberwatch.Engine;

/// <summary>
/// Awaitable delays and conditions for async methods, checked once a frame. Canceling the token ends a wait in the next
/// frame, never inside the call that cancels.
/// </summary>
public static class Async
{
    private static readonly List<Waiter> s_waiters = [];
    private static readonly List<Waiter> s_waitersToPoll = [];

    public static Task NextFrame(CancellationToken token = default) => Add(new Waiter { EarliestFrame = Time.FrameCount + 1, Token = token });

    /// <summary>Waits in scaled time, which doesn't pass while <see cref="Time.Scale"/> is 0.</summary>
    public static Task Delay(float seconds, CancellationToken token = default) =>
        Add(new Waiter { EarliestFrame = Time.FrameCount + 1, EarliestTime = Time.ExactNow + seconds, Token = token });

    public static Task RealDelay(float seconds, CancellationToken token = default) =>
        Add(new Waiter { EarliestFrame = Time.FrameCount + 1, EarliestRealTime = Time.ExactRealNow + seconds, Token = token });

    /// <summary>
    /// Waits until a condition is true. Checks it now, then every frame. Several callers resume one by one: if the first caller
    /// makes the condition false again, the other callers continue to wait.
    /// </summary>
    public static Task Until(Func<bool> condition, CancellationToken token = default)
    {
        if (token.IsCancellationRequested)
            return Task.FromCanceled(token);
        return condition() ? Task.CompletedTask : Add(new Waiter { EarliestFrame = Time.FrameCount + 1, Condition = condition, Token = token });
    }

    /// <summary>Runs the task without awaiting it (fire and forget). Logs exceptions, ignores cancellation.</summary>
    public static void Forget(this Task task)
    {
        if (!task.IsCompletedSuccessfully)
            _ = Watch(task);

        static async Task Watch(Task task)
        {
            try
            {
                await task;
            }
            catch (OperationCanceledException) { }
            catch (Exception error)
            {
                ExceptionGuard.Report("Async", error);
            }
        }
    }

    internal static void Poll()
    {
        if (s_waiters.Count == 0)
            return;
        s_waitersToPoll.AddRange(s_waiters);
        s_waiters.Clear();
        foreach (var waiter in s_waitersToPoll)
            if (!waiter.TryFinish())
                s_waiters.Add(waiter);
        s_waitersToPoll.Clear();
    }

    internal static void Clear() => s_waiters.Clear();

    private static Task Add(Waiter waiter)
    {
        s_waiters.Add(waiter);
        return waiter.CompletionSource.Task;
    }

    private sealed class Waiter
    {
        public readonly TaskCompletionSource CompletionSource = new();
        public int EarliestFrame;
        public double EarliestTime = double.MinValue;
        public double EarliestRealTime = double.MinValue;
        public Func<bool>? Condition;
        public CancellationToken Token;

        public bool TryFinish()
        {
            if (Token.IsCancellationRequested)
            {
                CompletionSource.TrySetCanceled(Token);
                return true;
            }
            if (Time.FrameCount < EarliestFrame || Time.ExactNow < EarliestTime || Time.ExactRealNow < EarliestRealTime)
                return false;
            try
            {
                if (Condition is not null && !Condition())
                    return false;
            }
            catch (Exception error)
            {
                CompletionSource.TrySetException(error);
                return true;
            }
            CompletionSource.TrySetResult();
            return true;
        }
    }
}
