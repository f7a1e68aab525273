using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Where a cast met a collider.</summary>
/// <param name="Point">On the surface.</param>
/// <param name="Centroid">Where the middle of the cast shape was then; for rays the same as the point.</param>
/// <param name="Normal">Unit vector out of the surface, also for a cast that began inside.</param>
public readonly record struct CastHit(Collider Collider, Vector2 Point, Vector2 Centroid, Vector2 Normal, float Distance);

/// <summary>
/// Steps bodies, tells of contacts and answers what lies where. Answers see every object where it is now,
/// the nearest first, earlier made ones first among equals.
/// </summary>
public static class PhysicsWorld
{
    public const int AllLayers = -1;

    /// <summary>Says whether colliders of two layers meet; all do at first.</summary>
    public static void SetContact(int layer, int other, bool meet) => throw new NotImplementedException();

    /// <summary>Puts what lies in the circle into the emptied list, at most so many. Triggers only when asked for.</summary>
    public static int OverlapCircle(Vector2 center, float radius, int layers, List<Collider> found, int atMost = int.MaxValue, bool triggers = false) => throw new NotImplementedException();

    /// <summary>The same for the shape of a collider, which itself is left out and may be disabled.</summary>
    public static int Overlap(Collider shape, int layers, List<Collider> found, int atMost = int.MaxValue, bool triggers = false) => throw new NotImplementedException();

    public static bool RayCast(Vector2 from, Vector2 direction, float distance, int layers, out CastHit hit) => throw new NotImplementedException();

    public static bool LineCast(Vector2 from, Vector2 to, int layers, out CastHit hit) => throw new NotImplementedException();

    public static bool CircleCast(Vector2 from, float radius, Vector2 direction, float distance, int layers, out CastHit hit) => throw new NotImplementedException();
}
