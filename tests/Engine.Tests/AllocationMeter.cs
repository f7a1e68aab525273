namespace Emberwatch.Engine.Tests;

internal static class AllocationMeter
{
    /// <summary>
    /// Bytes that this thread allocates per run. The minimum of three runs, because work left over from earlier tests can
    /// allocate too.
    /// </summary>
    public static long Measure(Action action)
    {
        var minimum = long.MaxValue;
        for (var times = 3; times > 0; times--)
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            action();
            minimum = Math.Min(minimum, GC.GetAllocatedBytesForCurrentThread() - before);
        }
        return minimum;
    }
}
