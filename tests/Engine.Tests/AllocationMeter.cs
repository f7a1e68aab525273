namespace Emberwatch.Engine.Tests;

internal static class AllocationMeter
{
    /// <summary>
    /// Returns the number of bytes that the action allocates on the calling thread. Takes the minimum of three runs, because the
    /// first run can include work left over from earlier tests.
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
