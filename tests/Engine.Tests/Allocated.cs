namespace Emberwatch.Engine.Tests;

internal static class Allocated
{
    /// <summary>Bytes that this thread takes each time it plays so. The least of three: what an earlier test began may end meanwhile.</summary>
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
