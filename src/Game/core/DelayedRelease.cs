/*
 * Keeps a list of pending releases that Tick counts down at the end of each frame. The first use
 * of the class registers Tick.
 */
namespace Bramwick.Core;

/// <summary>
/// Returns objects to their pool after a delay. Also works across scene changes, for persistent objects.
/// </summary>
internal static class DelayedRelease
{
    private struct Entry
    {
        public SceneObject Object;
        /// <summary>
        /// Generation when the release was requested. If the object's generation differs later, the
        /// entry is dropped without releasing it.
        /// </summary>
        public int Generation;
        public float SecondsLeft;
        public bool IgnoreTimeScale;
    }

    private static readonly List<Entry> s_entries = [];

    static DelayedRelease() => GameLoop.AddCallback(FramePhase.End, Tick);

    public static void Add(SceneObject obj, float seconds, bool ignoreTimeScale) =>
        s_entries.Add(new Entry { Object = obj, Generation = obj.Generation, SecondsLeft = seconds, IgnoreTimeScale = ignoreTimeScale });

    private static void Tick()
    {
        for (var i = s_entries.Count - 1; i >= 0; i--)
        {
            var entry = s_entries[i];
            entry.SecondsLeft -= entry.IgnoreTimeScale ? Time.RealDelta : Time.Delta;
            var isStillInUse = entry.Object.IsAlive() && entry.Object.Generation == entry.Generation;
            if (isStillInUse && entry.SecondsLeft > 0f)
            {
                // The entry is a copy of a struct, so the reduced time must be written back.
                s_entries[i] = entry;
                continue;
            }
            // Fills the gap with the last entry, which this backward loop has already handled.
            s_entries[i] = s_entries[^1];
            s_entries.RemoveAt(s_entries.Count - 1);
            if (isStillInUse)
                ResourceManager.Destroy(entry.Object);
        }
    }
}
