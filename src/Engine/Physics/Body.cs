using System.Numerics;

namespace Emberwatch.Engine;

public enum BodyType
{
    /// <summary>Moves with its velocity and stops at walls. Overlapping dynamic bodies push each other apart.</summary>
    Dynamic,

    /// <summary>Moves with its velocity. Dynamic bodies make way for it; nothing pushes or stops it.</summary>
    Kinematic,

    Static,
}

/// <summary>
/// Makes an object take part in the physics simulation. There is no gravity and no rotation.
/// Objects can be moved at any time: the next query uses the new position.
/// </summary>
public sealed class Body : Component
{
    private Vector2 _before, _after;

    public BodyType Type { get; set; }

    /// <summary>In units per second. Hitting a wall removes the part that points into the wall.</summary>
    public Vector2 Velocity { get; set; }

    /// <summary>When two bodies overlap, the heavier one is pushed less.</summary>
    public float Mass { get; set; } = 1;

    public Vector2 Position
    {
        get => Object.Position;
        set => Object.Position = value;
    }

    // Index in Solver.Bodies, valid during a physics step.
    internal int Index = -1;

    internal void NoteStep(Vector2 from) => (_before, _after) = (from, Object.Position);

    /// <summary>
    /// Interpolates the drawn position between the last two physics steps, because there are more frames than steps.
    /// A body that game code has moved since the last step is drawn at its actual position.
    /// </summary>
    internal void ShowBetweenSteps(float left) => Object.SeenOffset = _before != _after && Object.Position == _after ? (_before - _after) * left : Vector2.Zero;

    internal override void Joined()
    {
        _before = _after = Object.Position;
        SceneObject.StructureVersion++; // colliders on descendants must look up their body again
        PhysicsWorld.Add(this);
    }

    internal override void Left()
    {
        SceneObject.StructureVersion++;
        Object.SeenOffset = Vector2.Zero;
        PhysicsWorld.Remove(this);
    }
}
