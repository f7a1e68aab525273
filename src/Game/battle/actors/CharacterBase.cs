using System.Numerics;

namespace HVT;

/// <summary>A fighter that moves: stats, a look, and movement over a physics body.</summary>
public abstract class CharacterBase : Damageable
{
    public Status<EStat> Status { get; protected set; } = new();

    public CharacterView? view { get; private set; }

    public CharacterMovement Movement { get; private set; } = null!;

    /// <summary>Of the body, 0 without a look.</summary>
    public float Radius => view is null ? 0 : view.Radius;

    protected override void OnCreate()
    {
        view = Object.Get<CharacterView>();
        Movement = new CharacterMovement(Object);
    }

    public void SetPosition(float x, float y) => Movement.SetPosition(new Vector2(x, y));

    public void SetPosition(Vector2 position) => Movement.SetPosition(position);

    /// <summary>Moves the body and leaves the facing alone.</summary>
    public virtual void SetVelocity_(Vector2 velocity) => Movement.SetVelocity_(velocity);

    public virtual void SetVelocity(Vector2 velocity) => Movement.SetVelocity(velocity);

    public virtual void SetViewActive(bool active) => view?.Object.SetActive(active);
}
