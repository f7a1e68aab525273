namespace Emberwatch.Engine;

/// <summary>The game's three clocks: scaled seconds, real seconds and frames. Their values are constant during a frame.</summary>
public static class Time
{
    /// <summary>Length of a physics step in scaled seconds.</summary>
    public const float PhysicsStep = 0.02f;

    private static double s_now;
    private static double s_realNow;

    /// <summary>Speed of the game. At 0, frames continue, but physics, scaled waits and scaled animations are paused.</summary>
    public static float Scale { get; set; } = 1;

    /// <summary>Scaled seconds since the last frame.</summary>
    public static float Delta { get; private set; }

    public static float RealDelta { get; private set; }

    /// <summary>Scaled seconds since the start.</summary>
    public static float Now => (float)s_now;

    public static float RealNow => (float)s_realNow;

    internal static double ExactNow => s_now;

    internal static double ExactRealNow => s_realNow;

    public static int FrameCount { get; private set; }

    internal static void Advance(float realSeconds)
    {
        FrameCount++;
        RealDelta = realSeconds;
        Delta = realSeconds * Scale;
        s_realNow += realSeconds;
        s_now += Delta;
    }

    internal static void Reset()
    {
        s_now = s_realNow = 0;
        FrameCount = 0;
        Scale = 1;
        Delta = RealDelta = 0;
    }
}
