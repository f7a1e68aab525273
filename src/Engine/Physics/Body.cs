using System.Numerics;

namespace Emberwatch.Engine;

public enum BodyType
{
    /// <summary>Moves with its velocity, is stopped by walls and pushes its like aside.</summary>
    Dynamic,

    /// <summary>Moves with its velocity and gives way to nobody.</summary>
    Kinematic,

    Static,
}

/// <summary>
/// Lets an object move and be stopped. Its place is the object's place: set either, and the next query sees it.
/// There is no gravity and nothing turns by itself.
/// </summary>
public sealed class Body : Component
{
    private Vector2 _before, _after;

    public BodyType Type { get; set; }

    /// <summary>Units a second. After a step only what a wall has left of it.</summary>
    public Vector2 Velocity { get; set; }

    /// <summary>How hard it is to push, against that of others.</summary>
    public float Mass { get; set; } = 1;

    public Vector2 Position
    {
        get => Object.Position;
        set => Object.Position = value;
    }

    // Scratch of one physics step.
    internal int Index = -1;

    internal void NoteStep(Vector2 from) => (_before, _after) = (from, Object.Position);

    /// <summary>
    /// Bodies move 50 times a second and are seen more often, each time between their last two steps. Who was put somewhere
    /// else since is seen right there.
    /// </summary>
    internal void ShowBetweenSteps(float left) => Object.SeenOffset = _before != _after && Object.Position == _after ? (_before - _after) * left : Vector2.Zero;

    internal override void Joined()
    {
        _before = _after = Object.Position;
        SceneObject.StructureVersion++; // colliders below look for their body anew
        PhysicsWorld.Add(this);
    }

    internal override void Left()
    {
        SceneObject.StructureVersion++;
        Object.SeenOffset = Vector2.Zero;
        PhysicsWorld.Remove(this);
    }
}
