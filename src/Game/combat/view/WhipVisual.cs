using System.Numerics;

namespace HVT;

/// <summary>Draws a whip that is swung from its owner's hand, with a length of 1. Plays each time the object is enabled.</summary>
public sealed class WhipVisual : Visual
{
    private const int PointCount = 18;

    private float _age;
    private RigView? _ownerRig;

    /// <summary>Seconds before the swing starts.</summary>
    public float Delay { get; set; }

    /// <summary>Duration of the swing in seconds.</summary>
    public float SwingDuration { get; set; } = 0.15f;

    /// <summary>Seconds for which the whip stays fully extended.</summary>
    public float HoldDuration { get; set; } = 0.06f;

    /// <summary>Seconds that the whip takes to retract.</summary>
    public float Back { get; set; } = 0.12f;

    /// <summary>Start of the swing in degrees. 0 is to the right.</summary>
    public float StartAngle { get; set; } = 200;

    /// <summary>End of the swing in degrees.</summary>
    public float EndAngle { get; set; }

    /// <summary>How much later the tip swings than the handle, as a fraction of the swing's duration.</summary>
    public float TipDelay { get; set; } = 0.45f;

    /// <summary>Width at the handle in world units.</summary>
    public float Width { get; set; } = 0.16f;

    /// <summary>Color of the whip's shaded lower side.</summary>
    public Color ShadeColor { get; set; } = Color.White;

    protected override void OnEnable()
    {
        _age = -Delay;
        _ownerRig = Object.GetInParents<CharacterBase>()?.view?.Model?.GetInChildren<RigView>();
    }

    protected override void OnUpdate() => _age += Time.Delta;

    protected override void Draw(DrawList list)
    {
        if (_age <= 0 || _age >= SwingDuration + HoldDuration + Back)
            return;
        Span<Vector2> points = stackalloc Vector2[PointCount];
        CalculatePoints(points);
        DrawRibbon(list, points, Width * 1.75f, 0, Emberwatch.Engine.Color.Ink);
        DrawRibbon(list, points, Width, 0, ShadeColor);
        DrawRibbon(list, points, Width * 0.5f, Width * 0.2f, Color);
    }

    private void CalculatePoints(Span<Vector2> points)
    {
        var facingSign = WorldMatrix.M11 < 0 ? -1f : 1f;
        var scale = MathF.Abs(WorldMatrix.M11);
        var start = WorldMatrix.Translation;
        if (_ownerRig.IsAlive() && _ownerRig.TryGetAnchor("lash", out var handle))
            start += handle - Object.Position;
        var swing = _age / SwingDuration;
        var returnProgress = Math.Clamp((_age - SwingDuration - HoldDuration) / Back, 0, 1);
        var length = Math.Min(1, 0.35f + swing) * (1 - returnProgress * returnProgress);
        for (var i = 0; i < PointCount; i++)
        {
            var fraction = (float)i / (PointCount - 1);
            var swingProgress = Math.Clamp(swing * (1 + TipDelay) - TipDelay * fraction, 0, 1);
            swingProgress = swingProgress * swingProgress * (3 - 2 * swingProgress);
            var waveAngle = swing >= 1 ? MathF.Sin((fraction * 1.6f - swing * 2) * MathF.PI) * 9 * fraction : 0; // the whip waves slightly at full length
            var direction = Util.AngleToVector(StartAngle + (EndAngle - StartAngle) * swingProgress + waveAngle);
            points[i] = start + new Vector2(direction.X * facingSign, direction.Y) * (fraction * length * scale);
        }
    }

    private void DrawRibbon(DrawList list, ReadOnlySpan<Vector2> points, float width, float offsetY, Color color)
    {
        var (left, right) = (Vector2.Zero, Vector2.Zero);
        for (var i = 0; i < points.Length; i++)
        {
            var tangent = points[Math.Min(i + 1, points.Length - 1)] - points[Math.Max(i - 1, 0)];
            var normal = new Vector2(-tangent.Y, tangent.X) / MathF.Max(1e-4f, tangent.Length());
            var widthFactor = (1 - 0.78f * i / (points.Length - 1)) * Math.Min(1, 0.6f + 0.2f * i); // narrow at the handle and at the tip
            var center = points[i] + new Vector2(0, offsetY * widthFactor);
            var (nextLeft, nextRight) = (center + normal * (width * widthFactor / 2), center - normal * (width * widthFactor / 2));
            if (i > 0)
            {
                list.AddTriangle(Matrix3x2.Identity, left, color, right, color, nextRight, color, ColorEffects);
                list.AddTriangle(Matrix3x2.Identity, left, color, nextLeft, color, nextRight, color, ColorEffects);
            }
            (left, right) = (nextLeft, nextRight);
        }
    }
}
