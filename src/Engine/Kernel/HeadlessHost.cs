namespace Emberwatch.Engine;

/// <summary>Runs the game without a window, as fast as the machine can. The caller decides how many frames to run.</summary>
public static class HeadlessHost
{
    public const float FrameTime = 1f / 60;

    /// <summary>Resets the engine to an empty scene and makes the calling thread the main thread.</summary>
    public static void Reset() => GameLoop.Reset();

    public static void RunFrames(int count = 1, float frameTime = FrameTime)
    {
        for (; count > 0; count--)
            GameLoop.RunFrame(frameTime);
    }

    /// <summary>Runs frames for this many seconds of unscaled game time.</summary>
    public static void RunFor(float seconds) => RunFrames((int)MathF.Ceiling(seconds / FrameTime));

    /// <summary>Runs frames until the condition is true. Returns false on timeout.</summary>
    /// <param name="timeout">Timeout in seconds of unscaled game time.</param>
    public static bool RunUntil(Func<bool> condition, float timeout = 60)
    {
        for (var left = (int)(timeout / FrameTime); !condition(); left--)
        {
            if (left <= 0)
                return false;
            GameLoop.RunFrame(FrameTime);
        }
        return true;
    }

    /// <summary>Runs frames until the task has completed. Returns its result or rethrows its exception.</summary>
    public static T RunUntilCompleted<T>(Task<T> task, float timeout = 90)
    {
        RunUntilCompleted((Task)task, timeout);
        return task.GetAwaiter().GetResult();
    }

    /// <inheritdoc cref="RunUntilCompleted{T}"/>
    public static void RunUntilCompleted(Task task, float timeout = 90)
    {
        // After this number of frames, the task is probably waiting for another thread. Then sleep between frames: at full speed,
        // timeouts measured in game time would expire before that thread has finished.
        const int FullSpeedFrames = 600;
        var (stopwatch, frames) = (System.Diagnostics.Stopwatch.StartNew(), 0);
        while (!task.IsCompleted)
        {
            if (stopwatch.Elapsed.TotalSeconds > timeout)
                throw new TimeoutException($"The task has not completed after {timeout} s. Text on the screen: {Canvas.GetVisibleText()}"); // usually a dialog waits for an answer
            GameLoop.RunFrame(FrameTime);
            if (!task.IsCompleted && frames++ > FullSpeedFrames)
                Thread.Sleep(4);
            else
                Thread.Yield();
        }
        task.GetAwaiter().GetResult();
    }
}
