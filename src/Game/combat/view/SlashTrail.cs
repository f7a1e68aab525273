using System.Numerics;

namespace HVT;

/// <summary>
/// Draws the trail of a weapon's swing: a crescent that moves around the object and fades out. The outer radius is 1.
/// Plays each time the object is enabled.
/// </summary>
public sealed class SlashTrail : Visual
{
    private const float SegmentAngle = 5; // degrees per segment

    private float _age;

    /// <summary>Seconds before the swing starts.</summary>
    public float Delay { get; set; }

    /// <summary>Duration of the swing in seconds.</summary>
    public float SwingDuration { get; set; } = 0.12f;

    public float FadeDuration { get; set; } = 0.16f;

    /// <summary>Start of the swing in degrees. 0 is to the right.</summary>
    public float StartAngle { get; set; } = 180;

    /// <summary>End of the swing in degrees.</summary>
    public float EndAngle { get; set; }

    /// <summary>Inner radius at the thickest point.</summary>
    public float InnerRadius { get; set; } = 0.6f;

    /// <summary>Color at the inner edge. At the outer edge, it is <see cref="Visual.Color"/>.</summary>
    public Color InnerColor { get; set; } = Color.Clear;

    protected override void OnEnable() => _age = -Delay;

    protected override void OnUpdate() => _age += Time.Delta;

    protected override void Draw(DrawList list)
    {
        if (_age <= 0 || _age >= SwingDuration + FadeDuration)
            return;
        var head = Math.Min(1, _age / SwingDuration);
        var opacity = 1 - Math.Clamp((_age - SwingDuration) / FadeDuration, 0, 1);
        var sweepAngle = EndAngle - StartAngle;
        var tail = Math.Max(0, head - 0.85f) + (1 - opacity) * 0.5f * head;
        var segmentCount = Math.Max(2, (int)(MathF.Abs(sweepAngle) * (head - tail) / SegmentAngle));
        var (outer, inner, alpha) = GetEdgePoints(tail, 0);
        for (var i = 1; i <= segmentCount; i++)
        {
            var fraction = (float)i / segmentCount;
            var (nextOuter, nextInner, next) = GetEdgePoints(tail + (head - tail) * fraction, fraction);
            var (outerColor, nextOuterColor) = (Color.Fade(alpha * opacity), Color.Fade(next * opacity));
            var (innerColor, nextInnerColor) = (InnerColor.Fade(alpha * opacity), InnerColor.Fade(next * opacity));
            list.AddTriangle(WorldMatrix, inner, innerColor, outer, outerColor, nextOuter, nextOuterColor, ColorEffects);
            list.AddTriangle(WorldMatrix, inner, innerColor, nextInner, nextInnerColor, nextOuter, nextOuterColor, ColorEffects);
            (outer, inner, alpha) = (nextOuter, nextInner, next);
        }

        (Vector2, Vector2, float) GetEdgePoints(float swingProgress, float fraction)
        {
            var direction = Util.AngleToVector(StartAngle + sweepAngle * swingProgress);
            var thickness = MathF.Sin(MathF.PI * MathF.Pow(fraction, 1.6f)); // 0 at both ends of the trail, 1 closer to its front end
            return (direction, direction * (1 - (1 - InnerRadius) * thickness), MathF.Sqrt(fraction));
        }
    }
}
