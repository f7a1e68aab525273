using System.Numerics;

namespace HVT;

/// <summary>Base of movements from a start to an end position.</summary>
public abstract class PathMove : ProjectileMove, IMoveEnd
{
    protected Vector2 _startPos;
    protected Vector2 _endPos;
    private float t;
    private float lerpConversion;

    public bool IsEnd => t >= 1;

    public override void Setup(Vector2 start, Vector2 target)
    {
        (_startPos, _endPos) = (start, target);
        t = 0;
        lerpConversion = Speed / Vector2.Distance(start, target);
    }

    public override void Tick(float step)
    {
        var previousPosition = Object.Position;
        t += step > 0 ? lerpConversion * step : 0;
        Object.Position = GetPosition(Math.Clamp(t, 0, 1));
        if (Object.Position != previousPosition)
            RotateToward(Object.Position - previousPosition);
    }

    protected virtual Vector2 GetPosition(float progress) => Vector2.Lerp(_startPos, _endPos, progress);
}

/// <summary>The projectile flies straight to a position.</summary>
public sealed class DestinationMove : PathMove
{
    public override void Setup(Vector2 start, Vector2 target)
    {
        base.Setup(start, target);
        RotateToward(target - start);
    }
}

/// <summary>The projectile flies in an arc (quadratic Bézier curve). Currently unused.</summary>
public class BeizierMove : PathMove
{
    private Vector2 _segmentPos;

    public override void Setup(Vector2 start, Vector2 target)
    {
        base.Setup(start, target);
        _segmentPos = new Vector2((start.X + target.X) / 2, Math.Max(start.Y, target.Y));
    }

    protected override Vector2 GetPosition(float progress) => Vector2.Lerp(Vector2.Lerp(_startPos, _segmentPos, progress), Vector2.Lerp(_segmentPos, _endPos, progress), progress);
}

/// <summary>Movement of a thrown bomb. Flips the sprite so that the fuse points up. Currently unused.</summary>
public sealed class TNTMove : BeizierMove
{
    public SpriteRenderer? render;

    public override void Setup(Vector2 start, Vector2 target)
    {
        base.Setup(start, target);
        if (render is not null)
            render.FlipY = start.X >= target.X;
    }
}

/// <summary>The projectile falls straight down onto the target. Currently unused.</summary>
public sealed class FallMove : PathMove
{
    private const float StartHeight = 10;

    public override void Setup(Vector2 start, Vector2 target)
    {
        rotate = false;
        base.Setup(target + new Vector2(0, StartHeight), target);
    }
}

/// <summary>The projectile flies to the target and back to the thrower's current position.</summary>
public sealed class BoomerangMove : ProjectileMove, IMoveEnd
{
    private Projectile m_projectile = null!;
    private Vector2 m_targetPos;
    private float _elapsedTime;

    public float lifetime { get; set; } = 1; // duration of the whole flight, in seconds

    /// <summary>If above 0, the projectile flies exactly this far in the direction of the target.</summary>
    public float distance { get; set; }

    public bool IsEnd => _elapsedTime >= lifetime;

    protected override void OnCreate() => m_projectile = Object.Get<Projectile>()!;

    protected override void OnEnable()
    {
        base.OnEnable();
        distance = 0;
    }

    public override void Setup(Vector2 start, Vector2 target)
    {
        Object.Position = start;
        m_targetPos = distance > 0 ? start + GetDirection(start, target) * distance : target;
        _elapsedTime = 0;
    }

    /// <summary>Moves the projectile along its path. It slows down toward the turning point.</summary>
    public override void Tick(float step)
    {
        _elapsedTime += step;
        if (m_projectile.HitAffector is not { Activator: { } thrower })
            return;
        var left = Math.Min(1, MathF.Abs(1 - 2 * _elapsedTime / lifetime));
        Object.Position = Vector2.Lerp(thrower.Object.RenderPosition, m_targetPos, 1 - left * left);
        if (IsEnd)
            BattleSound.BoomerangCatch.Play();
    }
}
