using System.Numerics;
using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>Result of a ray cast or circle cast.</summary>
/// <param name="Point">Contact point on the collider's surface.</param>
/// <param name="Centroid">Center of the cast circle at the moment of contact. For rays the same as the point.</param>
/// <param name="Normal">Unit vector pointing out of the surface, even if the cast started inside the collider.</param>
public readonly record struct CastHit(Collider Collider, Vector2 Point, Vector2 Centroid, Vector2 Normal, float Distance);

public static partial class PhysicsWorld
{
    private static readonly List<Collider> s_near = [];
    private static ulong[] s_ranks = new ulong[64];
    private static float[] s_distances = new float[64], s_work = new float[64];

    /// <summary>Finds the colliders that overlap a circle, nearest first. Triggers are left out by default.</summary>
    public static int OverlapCircle(Vector2 center, float radius, int layers, List<Collider> found, int atMost = int.MaxValue, bool triggers = false) =>
        Overlap([center], radius, center - new Vector2(radius), center + new Vector2(radius), center, null, layers, found, atMost, triggers);

    /// <summary>Finds the colliders that overlap the given one, which may be disabled.</summary>
    public static int Overlap(Collider shape, int layers, List<Collider> found, int atMost = int.MaxValue, bool triggers = false)
    {
        var (min, max) = shape.Bounds;
        return Overlap(shape.Outline, shape.Rounding, min, max, (min + max) / 2, shape, layers, found, atMost, triggers);
    }

    public static bool LineCast(Vector2 from, Vector2 to, int layers, out CastHit hit) =>
        CircleCast(from, 0, to - from, Vector2.Distance(from, to), layers, out hit);

    public static bool RayCast(Vector2 from, Vector2 direction, float distance, int layers, out CastHit hit) =>
        CircleCast(from, 0, direction, distance, layers, out hit);

    /// <summary>
    /// Finds the first solid collider that a moving circle hits. A collider that overlaps the circle from the start counts,
    /// with distance 0, only if the circle moves further into it.
    /// </summary>
    public static bool CircleCast(Vector2 from, float radius, Vector2 direction, float distance, int layers, out CastHit hit)
    {
        hit = default;
        var length = direction.Length();
        if (length < Geometry.Tiny)
            return false;
        direction /= length;
        CatchUp();
        var to = from + direction * distance;
        s_near.Clear();
        s_solids.Collect(Vector2.Min(from, to) - new Vector2(radius), Vector2.Max(from, to) + new Vector2(radius), s_near);
        var nearest = distance;
        foreach (var it in s_near)
        {
            if ((layers >> it.Object.Layer & 1) == 0 || !it.Cast(from, radius, direction, nearest, out var at, out var normal))
                continue;
            if (hit.Collider is not null && at == hit.Distance && it.Order > hit.Collider.Order)
                continue;
            nearest = at;
            var middle = from + direction * at;
            hit = new CastHit(it, middle - normal * radius, middle, normal, at);
        }
        return hit.Collider is not null;
    }

    private static int Overlap(ReadOnlySpan<Vector2> outline, float rounding, Vector2 min, Vector2 max, Vector2 middle, Collider? self,
        int layers, List<Collider> found, int atMost, bool triggers)
    {
        CatchUp();
        found.Clear();
        s_solids.Collect(min, max, found);
        if (triggers)
            s_triggers.Collect(min, max, found);
        if (s_ranks.Length < found.Count)
        {
            s_ranks = new ulong[found.Count * 2];
            s_distances = new float[found.Count * 2];
            s_work = new float[found.Count * 2];
        }

        var count = 0;
        for (var i = 0; i < found.Count; i++)
        {
            var it = found[i];
            if ((layers >> it.Object.Layer & 1) == 0 || it == self || !it.Touches(outline, rounding))
                continue;
            s_distances[count] = Vector2.DistanceSquared((it.Min + it.Max) / 2, middle);
            found[count++] = it;
        }
        if (count > atMost)
            count = KeepNearest(found, count, atMost);
        for (var i = 0; i < count; i++)
            s_ranks[i] = (ulong)BitConverter.SingleToUInt32Bits(s_distances[i]) << 32 | (uint)found[i].Order;
        s_ranks.AsSpan(0, count).Sort(CollectionsMarshal.AsSpan(found)[..count]);
        count = Math.Min(count, atMost);
        CollectionsMarshal.SetCount(found, count);
        return count;
    }

    /// <summary>Keeps only the nearest colliders (quickselect), so that a large crowd needn't be sorted.</summary>
    private static int KeepNearest(List<Collider> found, int count, int wanted)
    {
        if (wanted <= 0)
            return 0;
        s_distances.AsSpan(0, count).CopyTo(s_work);
        var (from, to) = (0, count - 1);
        while (from < to)
        {
            var middle = s_work[(from + to) / 2];
            var (low, high) = (from, to);
            while (low <= high)
            {
                while (s_work[low] < middle)
                    low++;
                while (s_work[high] > middle)
                    high--;
                if (low > high)
                    break;
                (s_work[low], s_work[high]) = (s_work[high], s_work[low]);
                low++;
                high--;
            }
            if (wanted - 1 <= high)
                to = high;
            else if (wanted - 1 >= low)
                from = low;
            else
                break;
        }
        var (limit, kept) = (s_work[wanted - 1], 0);
        for (var i = 0; i < count; i++)
            if (s_distances[i] <= limit)
                (s_distances[kept], found[kept++]) = (s_distances[i], found[i]);
        return kept;
    }
}
