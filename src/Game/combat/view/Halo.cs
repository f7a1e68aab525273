using System.Numerics;

namespace HVT;

/// <summary>Light that runs out from the middle to an edge: a whole circle, or a cone along +x. Radius 1, as large as its object says.</summary>
public sealed class Halo : Visual
{
    private const float Step = MathF.PI / 16;

    /// <summary>Colour at the edge; in the middle it is <see cref="Visual.Color"/>.</summary>
    public Color Edge { get; set; } = Color.Clear;

    /// <summary>A line along the edge, so that one sees where it ends.</summary>
    public Color Rim { get; set; } = Color.Clear;

    /// <summary>Units of the world.</summary>
    public float RimWidth { get; set; } = 0.05f;

    /// <summary>Full opening in degrees.</summary>
    public float Angle { get; set; } = 360;

    /// <summary>How far it breathes, as a share of its size, and how often a second.</summary>
    public Vector2 Pulse { get; set; }

    /// <summary>A cone whose sides fade too.</summary>
    public bool SoftSides { get; set; }

    /// <summary>How far it adds light instead of covering what lies behind.</summary>
    public float Shine { get => Look.Glow; set => Look = Look with { Glow = value }; }

    /// <summary>Seconds in which it appears, so that nothing stands there all at once.</summary>
    public float Appear { get; set; }

    private float _age;

    protected override void OnEnable() => _age = 0;

    protected override void OnUpdate() => _age += Time.Delta;

    protected override void Draw(DrawList list)
    {
        var size = 1 + Pulse.X * MathF.Sin(_age * Pulse.Y * MathF.Tau);
        if (Appear > 0 && _age < Appear)
            size *= 1 - (1 - _age / Appear) * (1 - _age / Appear);
        if (!list.Sees(Place.Translation, MathF.Sqrt(MathF.Abs(Place.GetDeterminant())) * size))
            return;
        var open = Angle * (MathF.PI / 180);
        var sides = Math.Max(1, (int)MathF.Ceiling(open / Step));
        var width = RimWidth / MathF.Max(0.01f, MathF.Sqrt(MathF.Abs(Place.GetDeterminant())));
        var (core, edge, rim) = (Color, Edge.Fade(Color.A), Rim.Fade(Color.A));
        var before = At(-open / 2) * size;
        for (var i = 1; i <= sides; i++)
        {
            var next = At(-open / 2 + open * i / sides) * size;
            if (SoftSides && i == 1)
                list.Triangle(Place, Vector2.Zero, core, before, edge.Fade(0), next, edge, Look);
            else
                list.Triangle(Place, Vector2.Zero, core, before, edge, next, SoftSides && i == sides ? edge.Fade(0) : edge, Look);
            if (Rim.A > 0)
            {
                var (inner, innerNext) = (before * (1 - width), next * (1 - width));
                list.Triangle(Place, inner, rim, before, rim, next, rim, Look);
                list.Triangle(Place, inner, rim, innerNext, rim, next, rim, Look);
            }
            before = next;
        }
    }

    private static Vector2 At(float angle)
    {
        var (sin, cos) = MathF.SinCos(angle);
        return new Vector2(cos, sin);
    }
}
