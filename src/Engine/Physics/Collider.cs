using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// A shape that follows its object: moved, turned, scaled and mirrored with it. Belongs to the nearest
/// <see cref="Engine.Body"/> on its object or above; without one it stands still and others bump into it.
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

    /// <summary>Reports contacts and stops nobody.</summary>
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

    /// <summary>Middle of the shape, in the object's own space.</summary>
    public Vector2 Offset
    {
        get => _offset;
        set
        {
            _offset = value;
            MarkChanged();
        }
    }

    /// <summary>The body that carries this collider, if any.</summary>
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

    /// <summary>Corners of the upright box around the shape, in the world.</summary>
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

    // ---- for the world

    /// <summary>Number of this use: a collider that was switched off and on is another one to who touched it.</summary>
    internal int Order;

    /// <summary>Counts how often the whole object was put away; its listeners forget what they touched before.</summary>
    internal int Farewells;

    internal SpatialIndex? Index;
    internal int Node;
    internal bool Changed = true;
    internal Vector2 Min, Max;

    // Scratch of one physics step.
    internal int Mark;
    internal Vector2 StepMargin;

    /// <summary>Whom this trigger touches, as far as it keeps the pair.</summary>
    internal List<Contact>? Contacts;

    /// <summary>The shape in the world, see <see cref="Geometry"/>.</summary>
    internal abstract ReadOnlySpan<Vector2> Outline { get; }

    internal virtual float Rounding => 0;

    /// <summary>Works out the shape in the world.</summary>
    protected abstract void Place(in Matrix3x2 world);

    protected void SetBounds(Vector2 min, Vector2 max) => (Min, Max) = (min, max);

    internal void Refresh()
    {
        if (!Changed)
            return;
        Place(Object.World);
        Changed = Index is null; // while switched off nobody tells of moves
    }

    internal virtual bool Touches(ReadOnlySpan<Vector2> outline, float rounding) =>
        Geometry.Separation(outline, Outline, out _) < rounding + Rounding;

    internal bool Touches(Collider other) => other is TileCollider ? other.Touches(Outline, Rounding) : Touches(other.Outline, other.Rounding);

    /// <summary>Which way and how far a shape must go to leave this one.</summary>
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
