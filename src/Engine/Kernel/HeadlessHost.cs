namespace Emberwatch.Engine;

/// <summary>Runs the game without a window, as fast as the machine can. The caller decides how many frames to run.</summary>
public static class HeadlessHost
{
    public const float FrameTime = 1f / 60;

    /// <summary>Resets the engine to an empty scene and makes the calling thread the main thread.</summary>
    public static void Begin() => Loop.Reset();

    public static void Frames(int count = 1, float seconds = FrameTime)
    {
        for (; count > 0; count--)
            Loop.Frame(seconds);
    }

    /// <summary>Runs frames for this many seconds of unscaled game time.</summary>
    public static void Run(float seconds) => Frames((int)MathF.Ceiling(seconds / FrameTime));

    /// <summary>Runs frames until the condition is true. Returns false on timeout.</summary>
    /// <param name="atMost">Timeout in seconds of unscaled game time.</param>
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

    /// <summary>Runs frames until the task has completed. Returns its result or rethrows its exception.</summary>
    public static T Finish<T>(Task<T> task, float atMost = 90)
    {
        Finish((Task)task, atMost);
        return task.GetAwaiter().GetResult();
    }

    /// <inheritdoc cref="Finish{T}"/>
    public static void Finish(Task task, float atMost = 90)
    {
        // Number of frames to run at full speed. A task that takes longer is probably waiting for another thread. Frames are
        // slowed down then, or timeouts in game time would expire too early.
        const int Rush = 600;
        var (patience, frames) = (System.Diagnostics.Stopwatch.StartNew(), 0);
        while (!task.IsCompleted)
        {
            if (patience.Elapsed.TotalSeconds > atMost)
                throw new TimeoutException($"Still not finished after {atMost} s. The screen says: {Canvas.Words()}"); // usually a dialog waits for an answer
            Loop.Frame(FrameTime);
            if (!task.IsCompleted && frames++ > Rush)
                Thread.Sleep(4);
            else
                Thread.Yield();
        }
        task.GetAwaiter().GetResult();
    }
}
