using System.Numerics;

namespace HVT;

/// <summary>Draws flickering electric arcs on a circle with a radius of 1, or on a line of length 1 along the x-axis.</summary>
public sealed class ElectricArcs : Visual
{
    private const int PointsPerArc = 9;

    private uint _randomState;

    public int ArcCount { get; set; } = 3;

    /// <summary>Angle of an arc in degrees. 0 draws a straight line.</summary>
    public float ArcAngle { get; set; } = 80;

    /// <summary>Maximum random offset of the points of an arc. Higher values make the arcs more jagged.</summary>
    public float MaxOffset { get; set; } = 0.09f;

    /// <summary>Line width in world units, independent of the object's scale.</summary>
    public float Width { get; set; } = 0.07f;

    public float ShapeChangesPerSecond { get; set; } = 14;

    /// <summary>Color of the glow around the arcs.</summary>
    public Color GlowColor { get; set; } = Color.Clear;

    protected override void Draw(DrawList list)
    {
        var scale = MathF.Sqrt(MathF.Abs(WorldMatrix.GetDeterminant()));
        if (scale <= 0 || !list.IsVisible(WorldMatrix.Translation, scale))
            return;
        var shapeIndex = (uint)(Time.Now * ShapeChangesPerSecond);
        Span<Vector2> points = stackalloc Vector2[PointsPerArc];
        for (var arc = 0; arc < ArcCount; arc++)
        {
            _randomState = (shapeIndex + (uint)arc * 7919u + 17) * 2654435761u | 1;
            var start = NextRandom() * 360;
            for (var i = 0; i < PointsPerArc; i++)
            {
                var progress = (float)i / (PointsPerArc - 1);
                var offset = (NextRandom() - 0.5f) * 2 * MaxOffset * (i is 0 or PointsPerArc - 1 ? 0.3f : 1);
                points[i] = ArcAngle > 0 ? Util.AngleToVector(start + ArcAngle * progress) * (0.97f + offset) : new Vector2(progress, offset);
            }
            if (GlowColor.A > 0)
                DrawArc(list, points, Width * 3.2f / scale, GlowColor);
            DrawArc(list, points, Width / scale, Color);
        }
    }

    private void DrawArc(DrawList list, ReadOnlySpan<Vector2> points, float width, Color color)
    {
        for (var i = 1; i < points.Length; i++)
        {
            var segment = points[i] - points[i - 1];
            var side = new Vector2(-segment.Y, segment.X) / MathF.Max(1e-5f, segment.Length()) * width / 2;
            var (from, to) = (side * GetThickness(i - 1, points.Length), side * GetThickness(i, points.Length));
            list.AddTriangle(WorldMatrix, points[i - 1] + from, color, points[i - 1] - from, color, points[i] - to, color, ColorEffects);
            list.AddTriangle(WorldMatrix, points[i - 1] + from, color, points[i] + to, color, points[i] - to, color, ColorEffects);
        }
    }

    private static float GetThickness(int index, int count) => 0.25f + MathF.Sin(MathF.PI * index / (count - 1));

    private float NextRandom()
    {
        _randomState ^= _randomState << 13;
        _randomState ^= _randomState >> 17;
        _randomState ^= _randomState << 5;
        return (_randomState >> 8) * (1f / (1 << 24));
    }
}
