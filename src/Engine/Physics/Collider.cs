using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// A shape that follows its object: moved, turned, scaled and mirrored with it. Belongs to the nearest
/// <see cref="Engine.Body"/> on its object or above; without one it stands still and others bump into it.
/// </summary>
public abstract class Collider : Component
{
    /// <summary>Reports contacts and stops nobody.</summary>
    public bool IsTrigger { get; set; }

    /// <summary>Middle of the shape, in the object's own space.</summary>
    public Vector2 Offset { get; set; }

    /// <summary>The body that carries this collider, if any.</summary>
    public Body? Body => Object.GetInParents<Body>();
}

public sealed class CircleCollider : Collider
{
    /// <summary>In the object's own space; the longer side of the object's scale counts.</summary>
    public float Radius { get; set; } = 0.5f;
}

public sealed class BoxCollider : Collider
{
    public Vector2 Size { get; set; } = Vector2.One;
}

/// <summary>A convex outline.</summary>
public sealed class PolygonCollider : Collider
{
    public IReadOnlyList<Vector2> Points { get; set; } = [];
}
