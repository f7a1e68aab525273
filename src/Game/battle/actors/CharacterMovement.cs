using System.Numerics;

namespace HVT;

/// <summary>Position, velocity and facing direction of a character.</summary>
public class CharacterMovement
{
    private readonly SceneObject _object;

    public CharacterMovement(SceneObject owner)
    {
        _object = owner;
        rb = owner.Get<Body>();
    }

    public Body? rb { get; private set; }

    /// <summary>Facing direction, with a length of 1. Doesn't change while the character stands still.</summary>
    public Vector2 Front { get; set; } = Vector2.UnitX;

    /// <summary>The last velocity passed to <see cref="SetVelocity"/>.</summary>
    public Vector2 TargetVelocity { get; set; }

    /// <summary>Units per second.</summary>
    public float MoveSpeed { get; set; }

    public bool IsMoving => rb is not null && rb.Velocity.LengthSquared() > 0.01f * 0.01f;

    public void Init(Body body) => rb = body;

    /// <summary>Teleports the character together with its physics body.</summary>
    public void SetPosition(Vector2 position) => _object.Position = position;

    public virtual void SetVelocity_(Vector2 velocity)
    {
        if (rb is not null)
            rb.Velocity = velocity;
    }

    public void SetVelocity(Vector2 velocity)
    {
        TargetVelocity = velocity;
        SetVelocity_(velocity);
        if (velocity.LengthSquared() >= 1e-10f)
            Front = Vector2.Normalize(velocity);
    }
}
