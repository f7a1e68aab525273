using System.Numerics;
using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>Result of a ray cast or circle cast.</summary>
/// <param name="Point">Contact point on the collider's surface.</param>
/// <param name="Centroid">Center of the cast circle at the moment of contact. For rays, equal to the contact point.</param>
/// <param name="Normal">Unit vector pointing out of the surface, even if the cast started inside the collider.</param>
public readonly record struct CastHit(Collider Collider, Vector2 Point, Vector2 Centroid, Vector2 Normal, float Distance);

public static partial class PhysicsWorld
{
    private static readonly List<Collider> s_nearbyColliders = [];
    private static ulong[] s_sortKeys = new ulong[64];
    private static float[] s_squaredDistances = new float[64], s_quickselectBuffer = new float[64];

    /// <summary>Finds the colliders that overlap a circle, nearest first. Triggers are left out by default.</summary>
    public static int OverlapCircle(Vector2 center, float radius, int layerMask, List<Collider> results, int maxCount = int.MaxValue, bool includeTriggers = false) =>
        Overlap([center], radius, center - new Vector2(radius), center + new Vector2(radius), center, null, layerMask, results, maxCount, includeTriggers);

    /// <summary>Finds the colliders that overlap the given collider. Works even if the given collider is disabled.</summary>
    public static int Overlap(Collider shape, int layerMask, List<Collider> results, int maxCount = int.MaxValue, bool includeTriggers = false)
    {
        var (min, max) = shape.Bounds;
        return Overlap(shape.Outline, shape.CornerRadius, min, max, (min + max) / 2, shape, layerMask, results, maxCount, includeTriggers);
    }

    public static bool LineCast(Vector2 from, Vector2 to, int layerMask, out CastHit hit) =>
        CircleCast(from, 0, to - from, Vector2.Distance(from, to), layerMask, out hit);

    public static bool RayCast(Vector2 from, Vector2 direction, float distance, int layerMask, out CastHit hit) =>
        CircleCast(from, 0, direction, distance, layerMask, out hit);

    /// <summary>
    /// Finds the first solid collider that a moving circle hits. A collider that overlaps the circle from the start counts,
    /// with distance 0, only if the circle moves further into it.
    /// </summary>
    public static bool CircleCast(Vector2 from, float radius, Vector2 direction, float distance, int layerMask, out CastHit hit)
    {
        hit = default;
        var length = direction.Length();
        if (length < Geometry.Epsilon)
            return false;
        direction /= length;
        SyncTransforms();
        var to = from + direction * distance;
        s_nearbyColliders.Clear();
        s_solids.Query(Vector2.Min(from, to) - new Vector2(radius), Vector2.Max(from, to) + new Vector2(radius), s_nearbyColliders);
        var nearest = distance;
        foreach (var collider in s_nearbyColliders)
        {
            if ((layerMask >> collider.Object.Layer & 1) == 0 || !collider.CircleCast(from, radius, direction, nearest, out var hitDistance, out var normal))
                continue;
            if (hit.Collider is not null && hitDistance == hit.Distance && collider.ActivationNumber > hit.Collider.ActivationNumber)
                continue;
            nearest = hitDistance;
            var centroid = from + direction * hitDistance;
            hit = new CastHit(collider, centroid - normal * radius, centroid, normal, hitDistance);
        }
        return hit.Collider is not null;
    }

    private static int Overlap(ReadOnlySpan<Vector2> outline, float cornerRadius, Vector2 min, Vector2 max, Vector2 center, Collider? ignored,
        int layerMask, List<Collider> results, int maxCount, bool includeTriggers)
    {
        SyncTransforms();
        results.Clear();
        s_solids.Query(min, max, results);
        if (includeTriggers)
            s_triggers.Query(min, max, results);
        if (s_sortKeys.Length < results.Count)
        {
            s_sortKeys = new ulong[results.Count * 2];
            s_squaredDistances = new float[results.Count * 2];
            s_quickselectBuffer = new float[results.Count * 2];
        }

        var count = 0;
        for (var i = 0; i < results.Count; i++)
        {
            var collider = results[i];
            if ((layerMask >> collider.Object.Layer & 1) == 0 || collider == ignored || !collider.Overlaps(outline, cornerRadius))
                continue;
            s_squaredDistances[count] = Vector2.DistanceSquared((collider.Min + collider.Max) / 2, center);
            results[count++] = collider;
        }
        if (count > maxCount)
            count = KeepNearest(results, count, maxCount);
        for (var i = 0; i < count; i++)
            s_sortKeys[i] = (ulong)BitConverter.SingleToUInt32Bits(s_squaredDistances[i]) << 32 | (uint)results[i].ActivationNumber;
        s_sortKeys.AsSpan(0, count).Sort(CollectionsMarshal.AsSpan(results)[..count]);
        count = Math.Min(count, maxCount);
        CollectionsMarshal.SetCount(results, count);
        return count;
    }

    /// <summary>Reduces the list to the nearest colliders (quickselect), so that a large crowd needn't be sorted.</summary>
    private static int KeepNearest(List<Collider> found, int count, int maxCount)
    {
        if (maxCount <= 0)
            return 0;
        s_squaredDistances.AsSpan(0, count).CopyTo(s_quickselectBuffer);
        var (from, to) = (0, count - 1);
        while (from < to)
        {
            var pivot = s_quickselectBuffer[(from + to) / 2];
            var (low, high) = (from, to);
            while (low <= high)
            {
                while (s_quickselectBuffer[low] < pivot)
                    low++;
                while (s_quickselectBuffer[high] > pivot)
                    high--;
                if (low > high)
                    break;
                (s_quickselectBuffer[low], s_quickselectBuffer[high]) = (s_quickselectBuffer[high], s_quickselectBuffer[low]);
                low++;
                high--;
            }
            if (maxCount - 1 <= high)
                to = high;
            else if (maxCount - 1 >= low)
                from = low;
            else
                break;
        }
        var (limit, keptCount) = (s_quickselectBuffer[maxCount - 1], 0);
        for (var i = 0; i < count; i++)
            if (s_squaredDistances[i] <= limit)
                (s_squaredDistances[keptCount], found[keptCount++]) = (s_squaredDistances[i], found[i]);
        return keptCount;
    }
}
