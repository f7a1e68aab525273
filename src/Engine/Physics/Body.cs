using System.Numerics;

namespace Emberwatch.Engine;

public enum BodyType
{
    /// <summary>Moves with its velocity and stops at walls. Overlapping dynamic bodies push each other apart.</summary>
    Dynamic,

    /// <summary>Moves with its velocity and pushes dynamic bodies aside. Nothing pushes or stops it.</summary>
    Kinematic,

    Static,
}

/// <summary>
/// Makes an object take part in the physics simulation. There is no gravity and no rotation.
/// Objects can be moved at any time: the next query uses the new position.
/// </summary>
public sealed class Body : Component
{
    private Vector2 _positionBeforeStep, _positionAfterStep;

    public BodyType Type { get; set; }

    /// <summary>
    /// In units per second. At a wall, only the component perpendicular to the wall is removed, so that the body slides along the
    /// wall.
    /// </summary>
    public Vector2 Velocity { get; set; }

    /// <summary>When two bodies overlap, the heavier one is pushed less.</summary>
    public float Mass { get; set; } = 1;

    public Vector2 Position
    {
        get => Object.Position;
        set => Object.Position = value;
    }

    // Index in PhysicsSolver.Bodies, valid during a physics step.
    internal int Index = -1;

    internal void RecordStep(Vector2 positionBeforeStep) => (_positionBeforeStep, _positionAfterStep) = (positionBeforeStep, Object.Position);

    /// <summary>
    /// Draws a moving body between its positions before and after the last physics step, so that motion is smooth at any frame
    /// rate. If game code has moved the body since that step, it is drawn at its actual position.
    /// </summary>
    /// <param name="remainingFraction">Fraction of the current step that hasn't passed yet.</param>
    internal void InterpolatePosition(float remainingFraction) => Object.RenderOffset = _positionBeforeStep != _positionAfterStep && Object.Position == _positionAfterStep ? (_positionBeforeStep - _positionAfterStep) * remainingFraction : Vector2.Zero;

    internal override void OnEnableInternal()
    {
        _positionBeforeStep = _positionAfterStep = Object.Position;
        SceneObject.SceneTreeVersion++; // makes colliders on descendants look up their body again
        PhysicsWorld.Add(this);
    }

    internal override void OnDisableInternal()
    {
        SceneObject.SceneTreeVersion++;
        Object.RenderOffset = Vector2.Zero;
        PhysicsWorld.Remove(this);
    }
}
