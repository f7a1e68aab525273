namespace Vey.Engine;

public static class VeyTaskExtension
{
    /// <summary>Throws a <see cref="VeyTimeoutException"/> if the task takes too long. The task itself keeps running.</summary>
    public static async Task WithTimeout(this Task task, TimeSpan timeout)
    {
        using var done = new CancellationTokenSource();
        if (await Task.WhenAny(task, Task.Delay(timeout, done.Token)) != task)
        {
            // Observe the exception of the task if it fails later, or it would be reported as unobserved.
            _ = task.ContinueWith(static timedOutTask => timedOutTask.Exception, TaskScheduler.Default);
            throw new VeyTimeoutException();
        }
        await done.CancelAsync();
        await task;
    }

    public static async Task<T> WithTimeout<T>(this Task<T> task, TimeSpan timeout)
    {
        await ((Task)task).WithTimeout(timeout);
        return await task;
    }

    // The continuations run on the caller's synchronization context.
    public static Task ContinueWithOnSyncContext(this Task task, Action<Task> continuation, CancellationToken token = default) =>
        task.ContinueWith(continuation, token, TaskContinuationOptions.None, CurrentScheduler);

    public static Task<TNext> ContinueWithOnSyncContext<TNext>(this Task task, Func<Task, TNext> continuation, CancellationToken token = default) =>
        task.ContinueWith(continuation, token, TaskContinuationOptions.None, CurrentScheduler);

    public static Task ContinueWithOnSyncContext<T>(this Task<T> task, Action<Task<T>> continuation, CancellationToken token = default) =>
        task.ContinueWith(continuation, token, TaskContinuationOptions.None, CurrentScheduler);

    public static Task<TNext> ContinueWithOnSyncContext<T, TNext>(this Task<T> task, Func<Task<T>, TNext> continuation, CancellationToken token = default) =>
        task.ContinueWith(continuation, token, TaskContinuationOptions.None, CurrentScheduler);

    public static Exception? InnerException(this Task task) => task.Exception?.InnerException();

    public static Exception? InnerException(this AggregateException failure)
    {
        Exception? inner = failure;
        while (inner is AggregateException)
            inner = inner.InnerException;
        return inner;
    }

    public static void PrintNotingTaskError(this Task task, string message)
    {
        if (task.InnerException() is { } error)
            VeyLogger.Warn($"{message} {error.GetType().Name}, {error.Message}");
    }

    /// <summary>Awaits a task and logs its exception instead of throwing it.</summary>
    internal static async Task LogErrorsAsync(this Task task, string message)
    {
        try
        {
            await task;
        }
        catch (Exception)
        {
            task.PrintNotingTaskError(message);
        }
    }

    private static TaskScheduler CurrentScheduler => SynchronizationContext.Current is null ? TaskScheduler.Default : TaskScheduler.FromCurrentSynchronizationContext();
}

/// <summary>A mutex for async code: waiting for it doesn't block a thread.</summary>
public sealed class VeyAsyncLock
{
    private readonly SemaphoreSlim _semaphore = new(1, 1);

    public async Task<Handler> LockAsync()
    {
        await _semaphore.WaitAsync();
        return new Handler(_semaphore);
    }

    public sealed class Handler(SemaphoreSlim semaphore) : IDisposable
    {
        private bool disposed;

        public void Dispose()
        {
            if (!disposed)
                semaphore.Release();
            disposed = true;
        }
    }
}
