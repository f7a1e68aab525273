using System.Numerics;

namespace HVT;

/// <summary>Draws flickering electric arcs on a circle with a radius of 1, or on a line of length 1 along the x-axis.</summary>
public sealed class Crackle : Visual
{
    private const int Joints = 9;

    private uint _seed;

    /// <summary>Number of arcs.</summary>
    public int Arcs { get; set; } = 3;

    /// <summary>Angle of an arc in degrees. 0 draws a straight line.</summary>
    public float Length { get; set; } = 80;

    /// <summary>Maximum random offset from the circle or line.</summary>
    public float Stray { get; set; } = 0.09f;

    /// <summary>In world units.</summary>
    public float Width { get; set; } = 0.07f;

    /// <summary>Shape changes per second.</summary>
    public float Rate { get; set; } = 14;

    /// <summary>Color of the glow around the arcs.</summary>
    public Color Glow { get; set; } = Color.Clear;

    protected override void Draw(DrawList list)
    {
        var scale = MathF.Sqrt(MathF.Abs(Place.GetDeterminant()));
        if (scale <= 0 || !list.Sees(Place.Translation, scale))
            return;
        var jump = (uint)(Time.Now * Rate);
        Span<Vector2> way = stackalloc Vector2[Joints];
        for (var arc = 0; arc < Arcs; arc++)
        {
            _seed = (jump + (uint)arc * 7919u + 17) * 2654435761u | 1;
            var start = Dice() * 360;
            for (var i = 0; i < Joints; i++)
            {
                var share = (float)i / (Joints - 1);
                var stray = (Dice() - 0.5f) * 2 * Stray * (i is 0 or Joints - 1 ? 0.3f : 1);
                way[i] = Length > 0 ? Util.AngleToVector(start + Length * share) * (0.97f + stray) : new Vector2(share, stray);
            }
            if (Glow.A > 0)
                Line(list, way, Width * 3.2f / scale, Glow);
            Line(list, way, Width / scale, Color);
        }
    }

    private void Line(DrawList list, ReadOnlySpan<Vector2> way, float width, Color color)
    {
        for (var i = 1; i < way.Length; i++)
        {
            var along = way[i] - way[i - 1];
            var side = new Vector2(-along.Y, along.X) / MathF.Max(1e-5f, along.Length()) * width / 2;
            var (from, to) = (side * Thick(i - 1, way.Length), side * Thick(i, way.Length));
            list.Triangle(Place, way[i - 1] + from, color, way[i - 1] - from, color, way[i] - to, color, Look);
            list.Triangle(Place, way[i - 1] + from, color, way[i] + to, color, way[i] - to, color, Look);
        }
    }

    private static float Thick(int joint, int joints) => 0.25f + MathF.Sin(MathF.PI * joint / (joints - 1));

    private float Dice()
    {
        _seed ^= _seed << 13;
        _seed ^= _seed >> 17;
        _seed ^= _seed << 5;
        return (_seed >> 8) * (1f / (1 << 24));
    }
}
