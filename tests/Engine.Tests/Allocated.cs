namespace Emberwatch.Engine.Tests;

internal static class Allocated
{
    /// <summary>
    /// Bytes that this thread allocates per run. The minimum of three runs, because work left over from earlier tests can
    /// allocate too.
    /// </summary>
    public static long By(Action play)
    {
        var least = long.MaxValue;
        for (var times = 3; times > 0; times--)
        {
            var before = GC.GetAllocatedBytesForCurrentThread();
            play();
            least = Math.Min(least, GC.GetAllocatedBytesForCurrentThread() - before);
        }
        return least;
    }
}
