using System.Numerics;

namespace HVT;

/// <summary>Where a character goes and which way it faces, over its physics body.</summary>
public class CharacterMovement
{
    private readonly SceneObject _object;

    public CharacterMovement(SceneObject owner)
    {
        _object = owner;
        rb = owner.Get<Body>();
    }

    public Body? rb { get; private set; }

    /// <summary>The last direction that was not zero, of length one.</summary>
    public Vector2 Front { get; set; } = Vector2.UnitX;

    /// <summary>The velocity last asked for through <see cref="SetVelocity"/>.</summary>
    public Vector2 TargetVelocity { get; set; }

    /// <summary>Units a second.</summary>
    public float MoveSpeed { get; set; }

    public bool IsMoving => rb is not null && rb.Velocity.LengthSquared() > 0.01f * 0.01f;

    public void Init(Body body) => rb = body;

    /// <summary>The body's place is the object's: both jump together.</summary>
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
