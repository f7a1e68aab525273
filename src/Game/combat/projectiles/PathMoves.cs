using System.Numerics;

namespace HVT;

/// <summary>From one place to another in a time that its speed sets.</summary>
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
        var before = Object.Position;
        t += step > 0 ? lerpConversion * step : 0;
        Object.Position = At(Math.Clamp(t, 0, 1));
        if (Object.Position != before)
            Face(Object.Position - before);
    }

    protected virtual Vector2 At(float share) => Vector2.Lerp(_startPos, _endPos, share);
}

/// <summary>Straight to a point.</summary>
public sealed class DestinationMove : PathMove
{
    public override void Setup(Vector2 start, Vector2 target)
    {
        base.Setup(start, target);
        Face(target - start);
    }
}

/// <summary>In an arc, the higher the more the two heights differ. Nobody uses it yet.</summary>
public class BeizierMove : PathMove
{
    private Vector2 _segmentPos;

    public override void Setup(Vector2 start, Vector2 target)
    {
        base.Setup(start, target);
        _segmentPos = new Vector2((start.X + target.X) / 2, Math.Max(start.Y, target.Y));
    }

    protected override Vector2 At(float share) => Vector2.Lerp(Vector2.Lerp(_startPos, _segmentPos, share), Vector2.Lerp(_segmentPos, _endPos, share), share);
}

/// <summary>A thrown bomb, its fuse always up. Nobody uses it yet.</summary>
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

/// <summary>Out of the sky, whatever place it is thrown from. Nobody uses it yet.</summary>
public sealed class FallMove : PathMove
{
    private const float Height = 10;

    public override void Setup(Vector2 start, Vector2 target)
    {
        rotate = false;
        base.Setup(target + new Vector2(0, Height), target);
    }
}

/// <summary>Out and back to whoever threw it, wherever that is by now.</summary>
public sealed class BoomerangMove : ProjectileMove, IMoveEnd
{
    private Projectile m_projectile = null!;
    private Vector2 m_targetPos;
    private float _time;

    public float lifetime { get; set; } = 1; // seconds there and back

    /// <summary>Above 0: so far, whatever it is aimed at.</summary>
    public float distance { get; set; }

    public bool IsEnd => _time >= lifetime;

    protected override void OnCreate() => m_projectile = Object.Get<Projectile>()!;

    protected override void OnEnable()
    {
        base.OnEnable();
        distance = 0;
    }

    public override void Setup(Vector2 start, Vector2 target)
    {
        Object.Position = start;
        m_targetPos = distance > 0 ? start + Direction(start, target) * distance : target;
        _time = 0;
    }

    /// <summary>Slow at the far point, fast near the thrower.</summary>
    public override void Tick(float step)
    {
        _time += step;
        if (m_projectile.HitAffector is not { Activator: { } thrower })
            return;
        var left = Math.Min(1, MathF.Abs(1 - 2 * _time / lifetime));
        Object.Position = Vector2.Lerp(thrower.Object.SeenPosition, m_targetPos, 1 - left * left);
        if (IsEnd)
            BattleSound.BoomerangCatch.Play();
    }
}
