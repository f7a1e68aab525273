using System.Numerics;

namespace HVT;

/// <summary>Moves a projectile. Called by the <see cref="Projectile"/> on the same object.</summary>
public abstract class ProjectileMove : Component, IContactListener
{
    private bool _isTouchingWall;
    private Vector2? _wallCheckStart; // start position of the next raycast for walls

    /// <summary>Units per second. For projectiles that orbit: degrees per second.</summary>
    public float Speed { get; set; } = 5;

    /// <summary>Whether the projectile rotates to its flight direction.</summary>
    public bool rotate { get; set; } = true;

    /// <summary>Whether the center of the projectile has hit a wall. Its edges can overlap walls.</summary>
    public bool hitWall { get; private set; }

    public abstract void Setup(Vector2 start, Vector2 target);

    public abstract void Tick(float step);

    protected override void OnEnable()
    {
        hitWall = _isTouchingWall = false;
        _wallCheckStart = null;
    }

    public virtual void OnContactBegin(Collider other)
    {
        if (other.Object.Tag == "wall")
            _isTouchingWall = true;
    }

    /// <summary>Checks for a wall hit since the previous frame. If there was one, moves the projectile back to the point of impact.</summary>
    /// <param name="previousPosition">The position in the previous frame.</param>
    public bool CheckWallHit(Vector2 previousPosition)
    {
        var place = Object.Position;
        // The contact with the wall is reported late: the projectile may already have entered the wall in the previous frame.
        // So let the first raycast start one frame earlier.
        if (_isTouchingWall && !hitWall && PhysicsWorld.LineCast(_wallCheckStart ?? previousPosition, place, Layer.WallLayer, out var hit))
        {
            hitWall = true;
            Object.Position = hit.Point;
        }
        _wallCheckStart = _isTouchingWall ? place : previousPosition;
        return hitWall;
    }

    protected void RotateToward(Vector2 direction)
    {
        if (rotate)
            Object.Rotation = Util.SignedAngle(direction);
    }

    /// <summary>Returns a unit vector, or zero if the positions are almost equal.</summary>
    protected static Vector2 GetDirection(Vector2 from, Vector2 to) => Util.NormalizeOrZero(to - from);
}

/// <summary>A movement with an end, e.g. at a target position.</summary>
public interface IMoveEnd
{
    bool IsEnd { get; }
}

/// <summary>The projectile flies straight ahead.</summary>
public class LinearMove : ProjectileMove
{
    public Vector2 Velocity { get; set; }

    public override void Setup(Vector2 start, Vector2 target)
    {
        Object.Position = start;
        Velocity = GetDirection(start, target) * Speed;
    }

    public override void Tick(float step)
    {
        Object.Position += Velocity * step;
        RotateToward(Velocity);
    }
}

/// <summary>The projectile turns toward its target. Only projectiles of monsters have a target: the hero.</summary>
public sealed class TargetMove : ProjectileMove
{
    public float AngularSpeed { get; set; } = 75; // degrees per second

    public Damageable? Target { get; set; }

    public Vector2 Velocity { get; set; }

    public override void Setup(Vector2 start, Vector2 target)
    {
        Object.Position = start;
        Velocity = GetDirection(start, target) * Speed;
        Target = Object.Get<Projectile>()?.Shooter is MonsterController ? Game.Current.CurPlayer : null;
    }

    public override void Tick(float step)
    {
        if (Target is not null)
            TurnToward(Target.Position - Object.Position, step);
        Object.Position += Velocity * step;
        RotateToward(Velocity);
    }

    private void TurnToward(Vector2 to, float step)
    {
        // If the turn would take less than a second, the projectile turns to the target at once.
        if (Util.AngleBetween(Velocity, to) < AngularSpeed)
            Velocity = GetDirection(Vector2.Zero, to) * Speed;
        else
        {
            var right = new Vector2(Velocity.Y, -Velocity.X);
            Velocity = Velocity.Rotate(Vector2.Dot(to, right) > 0 ? -AngularSpeed * step : AngularSpeed * step);
        }
    }
}

/// <summary>The projectile orbits a character.</summary>
public sealed class DefenceStatueMove : ProjectileMove
{
    private float curAngle;

    public float Radius { get; set; } = 2;

    public Damageable? Center { get; set; }

    /// <summary>Does nothing, because an orbit has no start and target. Call <see cref="SetPosition"/> instead.</summary>
    public override void Setup(Vector2 start, Vector2 target) { }

    public void SetPosition(float degrees)
    {
        curAngle = degrees;
        if (Center is not null)
            Object.Position = Center.Object.RenderPosition + Util.AngleToVector(degrees) * Radius;
    }

    public override void Tick(float step) => SetPosition(curAngle + Speed * step);
}
