using System.Collections.Concurrent;

namespace Emberwatch.Engine;

/// <summary>
/// The thread that runs the game loop. Async methods that were started on this thread also resume on it, in the next frame.
/// Other threads use <see cref="Post"/> to run code on the main thread.
/// </summary>
public static class MainThread
{
    private static readonly ConcurrentQueue<(SendOrPostCallback Call, object? State)> s_postedCalls = new();
    private static int s_threadId;

    public static bool IsCurrent => Environment.CurrentManagedThreadId == s_threadId;

    /// <summary>Makes the calling thread the main thread.</summary>
    public static void UseCurrentThread()
    {
        s_threadId = Environment.CurrentManagedThreadId;
        SynchronizationContext.SetSynchronizationContext(new Context());
    }

    public static void Post(Action action) => s_postedCalls.Enqueue((static state => ((Action)state!)(), action));

    internal static void RunPostedCalls()
    {
        // Calls can post further calls, such as the next continuation of an async method. Run those in this frame too, but limit
        // the rounds: an async method that keeps yielding would block the frame forever.
        for (var round = 0; round < 8 && !s_postedCalls.IsEmpty; round++)
            for (var left = s_postedCalls.Count; left > 0 && s_postedCalls.TryDequeue(out var work); left--)
                ExceptionGuard.Run("Async", work, static (_, work) => work.Call(work.State));
    }

    private sealed class Context : SynchronizationContext
    {
        public override void Post(SendOrPostCallback d, object? state) => s_postedCalls.Enqueue((d, state));

        public override void Send(SendOrPostCallback d, object? state) =>
            throw new NotSupportedException("The main thread only accepts calls through Post."); // the base method would run them on the calling thread

        public override SynchronizationContext CreateCopy() => this;
    }
}
