namespace Bramwick.Core;

/// <summary>
/// Returns objects to their pool after a delay. Independent of scenes, so that persistent objects are released too.
/// </summary>
internal static class DelayedRelease
{
    private struct Entry
    {
        public SceneObject Object;
        public int Use;
        public float Left;
        public bool RealTime;
    }

    private static readonly List<Entry> s_entries = [];

    static DelayedRelease() => Loop.On(Phase.End, Tick);

    public static void Add(SceneObject obj, float seconds, bool realTime) =>
        s_entries.Add(new Entry { Object = obj, Use = obj.UseNumber, Left = seconds, RealTime = realTime });

    private static void Tick()
    {
        for (var i = s_entries.Count - 1; i >= 0; i--)
        {
            var entry = s_entries[i];
            entry.Left -= entry.RealTime ? Time.RealDelta : Time.Delta;
            var sameUse = entry.Object.Alive() && entry.Object.UseNumber == entry.Use;
            if (sameUse && entry.Left > 0f)
            {
                s_entries[i] = entry;
                continue;
            }
            s_entries[i] = s_entries[^1];
            s_entries.RemoveAt(s_entries.Count - 1);
            if (sameUse)
                ResourceManager.Destroy(entry.Object);
        }
    }
}
