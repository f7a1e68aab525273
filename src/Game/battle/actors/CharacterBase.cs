using System.Numerics;

namespace HVT;

/// <summary>A damageable object that moves: adds stats, a view and a physics body.</summary>
public abstract class CharacterBase : Damageable
{
    public Status<EStat> Status { get; protected set; } = new();

    public CharacterView? view { get; private set; }

    public CharacterMovement Movement { get; private set; } = null!;

    /// <summary>Radius of the collider, or 0 without a view.</summary>
    public float Radius => view is null ? 0 : view.Radius;

    protected override void OnCreate()
    {
        view = Object.Get<CharacterView>();
        Movement = new CharacterMovement(Object);
    }

    public void SetPosition(float x, float y) => Movement.SetPosition(new Vector2(x, y));

    public void SetPosition(Vector2 position) => Movement.SetPosition(position);

    /// <summary>Changes the velocity, but neither the facing direction nor <see cref="CharacterMovement.TargetVelocity"/>.</summary>
    public virtual void SetVelocity_(Vector2 velocity) => Movement.SetVelocity_(velocity);

    public virtual void SetVelocity(Vector2 velocity) => Movement.SetVelocity(velocity);

    public virtual void SetViewActive(bool active) => view?.Object.SetActive(active);
}
