using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// A collision shape that moves, rotates and scales with its object. Belongs to the nearest <see cref="Engine.Body"/>
/// on its object or an ancestor. A collider without a body is a static obstacle.
/// </summary>
public abstract class Collider : Component
{
    private static int s_lastActivationNumber;

    private readonly Action _onTransformChanged;
    private bool _isTrigger;
    private Vector2 _offset;
    private Body? _body;
    private int _bodyLookupVersion = -1;

    protected Collider() => _onTransformChanged = MarkDirty;

    /// <summary>Triggers report contacts but don't block movement.</summary>
    public bool IsTrigger
    {
        get => _isTrigger;
        set
        {
            if (_isTrigger == value)
                return;
            var isIndexed = Index is not null;
            if (isIndexed)
                PhysicsWorld.Remove(this);
            _isTrigger = value;
            if (isIndexed)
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
            MarkDirty();
        }
    }

    /// <summary>The body that moves this collider, or null if it is static.</summary>
    public Body? Body
    {
        get
        {
            if (_bodyLookupVersion == SceneObject.SceneTreeVersion)
                return _body;
            _bodyLookupVersion = SceneObject.SceneTreeVersion;
            for (var ancestor = Object; ancestor is not null; ancestor = ancestor.Parent)
                if (ancestor.Get<Body>() is { IsRunning: true } body)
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

    // ---- internals for PhysicsWorld

    /// <summary>Sequence number, assigned whenever the collider is enabled: older colliders have lower numbers.</summary>
    internal int ActivationNumber;

    /// <summary>
    /// Incremented when the object is deactivated. Contact events from before that are no longer reported to its listeners.
    /// </summary>
    internal int DeactivationCount;

    /// <summary>The spatial index that contains this collider, or null if the collider is disabled.</summary>
    internal SpatialIndex? Index;

    /// <summary>Index of this collider's node in its <see cref="SpatialIndex"/>.</summary>
    internal int Node;

    internal bool IsDirty = true;
    internal Vector2 Min, Max;

    // Temporary values of a physics step: a mark for visited colliders, and the distance within which to search for neighbors.
    internal int VisitMark;
    internal Vector2 SearchMargin;

    /// <summary>Colliders that this trigger touches. If two triggers touch, only the older one lists the contact.</summary>
    internal List<Contact>? Contacts;

    /// <summary>World-space vertices. The shape extends beyond them by <see cref="CornerRadius"/>, see <see cref="Geometry"/>.</summary>
    internal abstract ReadOnlySpan<Vector2> Outline { get; }

    internal virtual float CornerRadius => 0;

    /// <summary>Recalculates the shape and its bounds in world space.</summary>
    protected abstract void UpdateShape(in Matrix3x2 world);

    protected void SetBounds(Vector2 min, Vector2 max) => (Min, Max) = (min, max);

    internal void Refresh()
    {
        if (!IsDirty)
            return;
        UpdateShape(Object.WorldMatrix);
        IsDirty = Index is null; // a disabled collider (without an index) isn't notified when it moves: always recalculate its shape
    }

    internal virtual bool Overlaps(ReadOnlySpan<Vector2> outline, float cornerRadius) =>
        Geometry.GetSeparation(outline, Outline, out _) < cornerRadius + CornerRadius;

    internal bool Overlaps(Collider other) => other is TileCollider ? other.Overlaps(Outline, CornerRadius) : Overlaps(other.Outline, other.CornerRadius);

    /// <summary>Whether a shape overlaps this collider. To separate them, move the shape along the normal by the depth.</summary>
    internal virtual bool TryGetPenetration(ReadOnlySpan<Vector2> outline, float cornerRadius, out Vector2 normal, out float depth)
    {
        depth = cornerRadius + CornerRadius - Geometry.GetSeparation(outline, Outline, out normal);
        return depth > 0;
    }

    internal virtual bool CircleCast(Vector2 from, float radius, Vector2 direction, float distance, out float hitDistance, out Vector2 normal) =>
        Geometry.CircleCast(from, radius, direction, distance, Outline, CornerRadius, out hitDistance, out normal);

    protected void MarkDirty()
    {
        if (IsDirty)
            return;
        IsDirty = true;
        PhysicsWorld.QueueSync(this);
    }

    internal override void OnEnableInternal()
    {
        ActivationNumber = ++s_lastActivationNumber;
        Object.TransformChanged += _onTransformChanged;
        PhysicsWorld.Add(this);
    }

    internal override void OnDisableInternal()
    {
        Object.TransformChanged -= _onTransformChanged;
        PhysicsWorld.Remove(this);
        if (!Object.Active)
            DeactivationCount++;
        IsDirty = true;
    }
}
