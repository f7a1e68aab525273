using System.Numerics;

namespace HVT;

/// <summary>The projectile bounces off walls and the edges of the screen.</summary>
public class LinearMoveReflect : LinearMove
{
    private const float Radius = 0.5f;

    private bool prevOutOfRangeX;
    private bool prevOutOfRangeY;
    protected bool m_reflected;

    public event Action? onReflect;

    public void OnReflect() => onReflect?.Invoke();

    public override void Setup(Vector2 start, Vector2 target)
    {
        base.Setup(start, target);
        prevOutOfRangeX = prevOutOfRangeY = m_reflected = false;
    }

    public override void OnContactBegin(Collider other) { }

    public override void Tick(float step)
    {
        MoveAndReflect(step);
        RotateToward(Velocity);
        NotifyIfReflected();
    }

    protected void MoveAndReflect(float step)
    {
        ReflectOffObstacle(Layer.WallLayer);
        var velocity = Velocity;
        var next = Object.Position + velocity * step;
        var camera = IngameManager.Instance.Cam;
        var (min, max) = (camera.GetMin(), camera.GetMax());
        var (outX, outY) = (next.X < min.X || next.X > max.X, next.Y < min.Y || next.Y > max.Y);
        // Reflect only in the frame in which the projectile leaves the screen. After that, it is already flying back.
        if (outX && !prevOutOfRangeX && (next.X < min.X ? velocity.X < 0 : velocity.X > 0))
            (velocity.X, m_reflected) = (-velocity.X, true);
        if (outY && !prevOutOfRangeY && (next.Y < min.Y ? velocity.Y < 0 : velocity.Y > 0))
            (velocity.Y, m_reflected) = (-velocity.Y, true);
        (prevOutOfRangeX, prevOutOfRangeY) = (outX, outY);
        Velocity = velocity;
        Object.Position = next;
    }

    /// <summary>Reflects the velocity if there is an obstacle in the path of this frame.</summary>
    protected void ReflectOffObstacle(int layers)
    {
        if (!PhysicsWorld.CircleCast(Object.Position, Radius, Velocity, Velocity.Length() * Time.Delta, layers, out var hit))
            return;
        Velocity = Vector2.Reflect(Velocity, hit.Normal);
        m_reflected = true;
    }

    /// <summary>Raises <see cref="onReflect"/> after a bounce. Call it last: a listener can destroy the projectile.</summary>
    protected void NotifyIfReflected()
    {
        if (!m_reflected)
            return;
        m_reflected = false;
        OnReflect();
    }
}

/// <summary>The projectile also bounces off monsters.</summary>
public sealed class LinearMoveMonsterReflect : LinearMoveReflect
{
    private bool hitMonster;

    protected override void OnEnable()
    {
        base.OnEnable();
        hitMonster = false;
    }

    public override void OnContactBegin(Collider other) => hitMonster |= other.Object.Tag == "damageable";

    public override void Tick(float step)
    {
        if (hitMonster)
            ReflectOffObstacle(Layer.MonsterLayer);
        hitMonster = false;
        base.Tick(step);
    }
}

/// <summary>The projectile only flies diagonally.</summary>
public sealed class LinearMoveReflectDiagonal : LinearMoveReflect
{
    public override void Tick(float step)
    {
        MoveAndReflect(step);
        var speedPerAxis = Speed * 0.70710677f;
        Velocity = (Velocity.X, Velocity.Y) switch
        {
            ( > 0, > 0) => new Vector2(speedPerAxis, speedPerAxis),
            ( > 0, < 0) => new Vector2(speedPerAxis, -speedPerAxis),
            ( < 0, > 0) => new Vector2(-speedPerAxis, speedPerAxis),
            _ => new Vector2(-speedPerAxis, -speedPerAxis),
        };
        RotateToward(Velocity);
        NotifyIfReflected();
    }
}
