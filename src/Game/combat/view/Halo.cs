using System.Numerics;

namespace HVT;

/// <summary>Draws a circle, or a cone along the x-axis, with a radial color gradient. The radius is 1.</summary>
public sealed class Halo : Visual
{
    private const float SegmentAngle = MathF.PI / 16;

    /// <summary>Color at the edge. At the center, it is <see cref="Visual.Color"/>.</summary>
    public Color EdgeColor { get; set; } = Color.Clear;

    /// <summary>Color of the outline. Transparent = no outline.</summary>
    public Color OutlineColor { get; set; } = Color.Clear;

    /// <summary>Width of the outline in world units, independent of the object's scale.</summary>
    public float OutlineWidth { get; set; } = 0.05f;

    /// <summary>Opening angle of the cone in degrees. 360 draws a circle.</summary>
    public float ConeAngle { get; set; } = 360;

    /// <summary>Pulsation of the size. X: amplitude, as a fraction of the size. Y: pulses per second.</summary>
    public Vector2 Pulse { get; set; }

    /// <summary>Whether the sides of a cone fade out.</summary>
    public bool HasSoftSides { get; set; }

    /// <summary>0 = normal blending, 1 = additive blending.</summary>
    public float AdditiveBlending { get => ColorEffects.Glow; set => ColorEffects = ColorEffects with { Glow = value }; }

    /// <summary>Duration in seconds of the growth to full size, each time the object is enabled.</summary>
    public float Appear { get; set; }

    private float _age;

    protected override void OnEnable() => _age = 0;

    protected override void OnUpdate() => _age += Time.Delta;

    protected override void Draw(DrawList list)
    {
        var size = 1 + Pulse.X * MathF.Sin(_age * Pulse.Y * MathF.Tau);
        if (Appear > 0 && _age < Appear)
            size *= 1 - (1 - _age / Appear) * (1 - _age / Appear);
        if (!list.IsVisible(WorldMatrix.Translation, MathF.Sqrt(MathF.Abs(WorldMatrix.GetDeterminant())) * size))
            return;
        var totalAngle = ConeAngle * (MathF.PI / 180);
        var sides = Math.Max(1, (int)MathF.Ceiling(totalAngle / SegmentAngle));
        var width = OutlineWidth / MathF.Max(0.01f, MathF.Sqrt(MathF.Abs(WorldMatrix.GetDeterminant())));
        var (core, edge, outline) = (Color, EdgeColor.Fade(Color.A), OutlineColor.Fade(Color.A));
        var previous = GetUnitCirclePoint(-totalAngle / 2) * size;
        for (var i = 1; i <= sides; i++)
        {
            var next = GetUnitCirclePoint(-totalAngle / 2 + totalAngle * i / sides) * size;
            if (HasSoftSides && i == 1)
                list.AddTriangle(WorldMatrix, Vector2.Zero, core, previous, edge.Fade(0), next, edge, ColorEffects);
            else
                list.AddTriangle(WorldMatrix, Vector2.Zero, core, previous, edge, next, HasSoftSides && i == sides ? edge.Fade(0) : edge, ColorEffects);
            if (OutlineColor.A > 0)
            {
                var (inner, innerNext) = (previous * (1 - width), next * (1 - width));
                list.AddTriangle(WorldMatrix, inner, outline, previous, outline, next, outline, ColorEffects);
                list.AddTriangle(WorldMatrix, inner, outline, innerNext, outline, next, outline, ColorEffects);
            }
            previous = next;
        }
    }

    private static Vector2 GetUnitCirclePoint(float angle)
    {
        var (sin, cos) = MathF.SinCos(angle);
        return new Vector2(cos, sin);
    }
}
