using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// A collision shape that moves, rotates and scales with its object. Belongs to the nearest <see cref="Engine.Body"/>
/// on its object or an ancestor; without one it is a static obstacle.
/// </summary>
public abstract class Collider : Component
{
    private static int s_lastOrder;

    private readonly Action _placeChanged;
    private bool _isTrigger;
    private Vector2 _offset;
    private Body? _body;
    private int _bodyAsked = -1;

    protected Collider() => _placeChanged = MarkChanged;

    /// <summary>Triggers report contacts but don't block movement.</summary>
    public bool IsTrigger
    {
        get => _isTrigger;
        set
        {
            if (_isTrigger == value)
                return;
            var listed = Index is not null;
            if (listed)
                PhysicsWorld.Remove(this);
            _isTrigger = value;
            if (listed)
                PhysicsWorld.Add(this);
        }
    }

    /// <summary>Center of the shape in the object's local space.</summary>
    public Vector2 Offset
    {
        get => _offset;
        set
        {
            _offset = value;
            MarkChanged();
        }
    }

    /// <summary>The body that moves this collider, or null if it is static.</summary>
    public Body? Body
    {
        get
        {
            if (_bodyAsked == SceneObject.StructureVersion)
                return _body;
            _bodyAsked = SceneObject.StructureVersion;
            for (var at = Object; at is not null; at = at.Parent)
                if (at.Get<Body>() is { Running: true } body)
                    return _body = body;
            return _body = null;
        }
    }

    /// <summary>Axis-aligned bounding box in world space.</summary>
    public (Vector2 Min, Vector2 Max) Bounds
    {
        get
        {
            Refresh();
            return (Min, Max);
        }
    }

    public bool Contains(Vector2 place)
    {
        Refresh();
        return Touches([place], 0);
    }

    // ---- internals for PhysicsWorld

    /// <summary>Number assigned at each activation: shows whether a collider was re-enabled, and which of two is older.</summary>
    internal int Order;

    /// <summary>How often the object was deactivated. Contact events from before that are not delivered to its listeners.</summary>
    internal int Farewells;

    internal SpatialIndex? Index;
    internal int Node;
    internal bool Changed = true;
    internal Vector2 Min, Max;

    // Temporary values of one physics step.
    internal int Mark;
    internal Vector2 StepMargin;

    /// <summary>What this trigger touches. If both colliders are triggers, only the older one lists the contact.</summary>
    internal List<Contact>? Contacts;

    /// <summary>World-space vertices. The shape extends beyond them by <see cref="Rounding"/>, see <see cref="Geometry"/>.</summary>
    internal abstract ReadOnlySpan<Vector2> Outline { get; }

    internal virtual float Rounding => 0;

    /// <summary>Recalculates the shape and its bounds in world space.</summary>
    protected abstract void Place(in Matrix3x2 world);

    protected void SetBounds(Vector2 min, Vector2 max) => (Min, Max) = (min, max);

    internal void Refresh()
    {
        if (!Changed)
            return;
        Place(Object.World);
        Changed = Index is null; // a disabled collider isn't notified of movement, so it stays dirty
    }

    internal virtual bool Touches(ReadOnlySpan<Vector2> outline, float rounding) =>
        Geometry.Separation(outline, Outline, out _) < rounding + Rounding;

    internal bool Touches(Collider other) => other is TileCollider ? other.Touches(Outline, Rounding) : Touches(other.Outline, other.Rounding);

    /// <summary>Whether the given shape overlaps this one; if so, the direction and distance that separate them.</summary>
    internal virtual bool PushesOut(ReadOnlySpan<Vector2> outline, float rounding, out Vector2 normal, out float depth)
    {
        depth = rounding + Rounding - Geometry.Separation(outline, Outline, out normal);
        return depth > 0;
    }

    internal virtual bool Cast(Vector2 from, float radius, Vector2 direction, float distance, out float at, out Vector2 normal) =>
        Geometry.Cast(from, radius, direction, distance, Outline, Rounding, out at, out normal);

    protected void MarkChanged()
    {
        if (Changed)
            return;
        Changed = true;
        PhysicsWorld.NoteChanged(this);
    }

    internal override void Joined()
    {
        Order = ++s_lastOrder;
        Object.PlaceChanged += _placeChanged;
        PhysicsWorld.Add(this);
    }

    internal override void Left()
    {
        Object.PlaceChanged -= _placeChanged;
        PhysicsWorld.Remove(this);
        if (!Object.Active)
            Farewells++;
        Changed = true;
    }
}
