namespace Emberwatch.Engine;

/// <summary>
/// Runs the same game without a window: time is turned by hand, as fast as the machine can.
/// </summary>
public static class HeadlessHost
{
    public const float FrameTime = 1f / 60;

    /// <summary>An empty world on the calling thread.</summary>
    public static void Begin() => Loop.Reset();

    public static void Frames(int count = 1, float seconds = FrameTime)
    {
        for (; count > 0; count--)
            Loop.Frame(seconds);
    }

    /// <summary>Plays so many real seconds.</summary>
    public static void Run(float seconds) => Frames((int)MathF.Ceiling(seconds / FrameTime));

    /// <summary>Plays until the condition holds. False when it still does not after so many seconds of game time.</summary>
    public static bool RunUntil(Func<bool> condition, float atMost = 60)
    {
        for (var left = (int)(atMost / FrameTime); !condition(); left--)
        {
            if (left <= 0)
                return false;
            Loop.Frame(FrameTime);
        }
        return true;
    }

    /// <summary>Plays until the task has ended, and hands over its result or error.</summary>
    /// <remarks>Work of other threads needs real time, so frames are not rushed here.</remarks>
    public static T Finish<T>(Task<T> task, float atMost = 90)
    {
        Finish((Task)task, atMost);
        return task.GetAwaiter().GetResult();
    }

    /// <inheritdoc cref="Finish{T}"/>
    public static void Finish(Task task, float atMost = 90)
    {
        const int Rush = 600; // frames; who takes longer waits for something outside, whose time must not run out
        var (patience, frames) = (System.Diagnostics.Stopwatch.StartNew(), 0);
        while (!task.IsCompleted)
        {
            if (patience.Elapsed.TotalSeconds > atMost)
                throw new TimeoutException($"Still not finished after {atMost} s. The screen says: {Canvas.Words()}"); // often a question that nobody answers
            Loop.Frame(FrameTime);
            if (!task.IsCompleted && frames++ > Rush)
                Thread.Sleep(4);
            else
                Thread.Yield();
        }
        task.GetAwaiter().GetResult();
    }
}
