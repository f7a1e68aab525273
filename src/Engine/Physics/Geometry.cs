using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Collision tests between convex shapes: polygons with counter-clockwise vertices, and circles. The outline of a circle
/// is a single point, its center; the caller adds the radius.
/// </summary>
internal static class Geometry
{
    public const float Epsilon = 1e-6f;

    /// <summary>
    /// Distance between two shapes; negative if they overlap (penetration depth). The normal points from b to a.
    /// For two separate polygons the result can be less than the real distance (separating axis test).
    /// </summary>
    public static float GetSeparation(ReadOnlySpan<Vector2> a, ReadOnlySpan<Vector2> b, out Vector2 normal)
    {
        if (b.Length == 1)
        {
            if (a.Length == 1)
            {
                var offset = a[0] - b[0];
                var distance = offset.Length();
                normal = distance > Epsilon ? offset / distance : Vector2.UnitY;
                return distance;
            }
            var fromPoint = GetDistanceToPolygon(b[0], a, out normal);
            normal = -normal;
            return fromPoint;
        }
        if (a.Length == 1)
            return GetDistanceToPolygon(a[0], b, out normal);

        var separation = FindMaxSeparation(b, a, out normal);
        var other = FindMaxSeparation(a, b, out var otherNormal);
        if (other <= separation)
            return separation;
        normal = -otherNormal;
        return other;
    }

    /// <summary>
    /// Casts a circle against a shape that extends beyond its outline by <paramref name="cornerRadius"/>. If they overlap from
    /// the start, it is a hit only if the circle moves further into the shape. Otherwise, a projectile couldn't leave a wall that
    /// it has bounced off.
    /// </summary>
    public static bool CircleCast(Vector2 from, float radius, Vector2 direction, float distance, ReadOnlySpan<Vector2> outline, float cornerRadius, out float hitDistance, out Vector2 normal)
    {
        hitDistance = 0;
        var totalRadius = radius + cornerRadius;
        ReadOnlySpan<Vector2> point = [from];
        if (GetSeparation(point, outline, out normal) < totalRadius)
            return Vector2.Dot(direction, normal) < 0;

        hitDistance = distance;
        var hit = false;
        for (var i = 0; i < outline.Length; i++)
        {
            hit |= CircleCastAgainstPoint(from, direction, outline[i], totalRadius, ref hitDistance, ref normal);
            if (outline.Length > 1)
                hit |= CircleCastAgainstEdge(from, direction, outline[i], outline[(i + 1) % outline.Length], totalRadius, ref hitDistance, ref normal);
        }
        return hit;
    }

    /// <summary>Casts a circle against a point. Only a hit closer than the given <paramref name="hitDistance"/> counts.</summary>
    public static bool CircleCastAgainstPoint(Vector2 from, Vector2 direction, Vector2 point, float radius, ref float hitDistance, ref Vector2 normal)
    {
        var to = point - from;
        var ahead = Vector2.Dot(to, direction);
        var gap = radius * radius - (to.LengthSquared() - ahead * ahead);
        if (radius <= 0 || ahead <= 0 || gap < 0)
            return false;
        var entryDistance = ahead - MathF.Sqrt(gap);
        if (entryDistance < 0 || entryDistance > hitDistance)
            return false;
        hitDistance = entryDistance;
        normal = (from + direction * entryDistance - point) / radius;
        return true;
    }

    /// <summary>Casts a circle against the outer side of an edge, without its end points.</summary>
    public static bool CircleCastAgainstEdge(Vector2 from, Vector2 direction, Vector2 start, Vector2 end, float radius, ref float hitDistance, ref Vector2 normal)
    {
        var edge = end - start;
        var length = edge.Length();
        if (length < Epsilon)
            return false;
        edge /= length;
        var outward = new Vector2(edge.Y, -edge.X);
        var approachSpeed = Vector2.Dot(direction, outward);
        if (approachSpeed >= 0)
            return false;
        var entryDistance = (radius - Vector2.Dot(from - start, outward)) / approachSpeed;
        if (entryDistance < 0 || entryDistance > hitDistance)
            return false;
        var along = Vector2.Dot(from + direction * entryDistance - start, edge);
        if (along < 0 || along > length)
            return false;
        hitDistance = entryDistance;
        normal = outward;
        return true;
    }

    private static float GetDistanceToPolygon(Vector2 point, ReadOnlySpan<Vector2> outline, out Vector2 normal)
    {
        normal = Vector2.UnitY;
        var maxEdgeDistance = float.MinValue;
        var minSquaredDistance = float.MaxValue;
        var nearestPoint = Vector2.Zero;
        for (var i = 0; i < outline.Length; i++)
        {
            var start = outline[i];
            var edge = outline[(i + 1) % outline.Length] - start;
            var length = edge.Length();
            if (length < Epsilon)
                continue;
            edge /= length;
            var outward = new Vector2(edge.Y, -edge.X);
            var edgeDistance = Vector2.Dot(point - start, outward);
            if (edgeDistance > maxEdgeDistance)
            {
                maxEdgeDistance = edgeDistance;
                normal = outward;
            }
            if (edgeDistance <= 0)
                continue;
            var closest = start + edge * Math.Clamp(Vector2.Dot(point - start, edge), 0, length);
            var squared = Vector2.DistanceSquared(point, closest);
            if (squared < minSquaredDistance)
            {
                minSquaredDistance = squared;
                nearestPoint = closest;
            }
        }
        if (maxEdgeDistance <= 0 || minSquaredDistance < Epsilon * Epsilon)
            return maxEdgeDistance;
        var distance = MathF.Sqrt(minSquaredDistance);
        normal = (point - nearestPoint) / distance;
        return distance;
    }

    /// <summary>Largest distance between the two polygons along an edge normal of the first.</summary>
    private static float FindMaxSeparation(ReadOnlySpan<Vector2> sides, ReadOnlySpan<Vector2> points, out Vector2 normal)
    {
        normal = Vector2.UnitY;
        var maxSeparation = float.MinValue;
        for (var i = 0; i < sides.Length; i++)
        {
            var edge = sides[(i + 1) % sides.Length] - sides[i];
            if (edge.LengthSquared() < Epsilon * Epsilon)
                continue;
            var outward = Vector2.Normalize(new Vector2(edge.Y, -edge.X));
            var separation = float.MaxValue;
            foreach (var point in points)
                separation = Math.Min(separation, Vector2.Dot(point - sides[i], outward));
            if (separation <= maxSeparation)
                continue;
            maxSeparation = separation;
            normal = outward;
        }
        return maxSeparation;
    }
}
