using System.Numerics;

namespace HVT;

/// <summary>Draws a trail behind a moving object. It gets narrower toward the end.</summary>
public sealed class Trail : Visual
{
    private const int MaxPoints = 24;

    private readonly Vector2[] _positions = new Vector2[MaxPoints];
    private readonly float[] _pointTimes = new float[MaxPoints];
    private int _pointCount;

    /// <summary>Seconds until a point of the trail has disappeared.</summary>
    public float Lifetime { get; set; } = 0.14f;

    /// <summary>Width at the head, in local units of the object.</summary>
    public float Width { get; set; } = 0.6f;

    /// <summary>Color at the end of the trail. At the head, it is <see cref="Visual.Color"/>.</summary>
    public Color EndColor { get; set; } = Color.Clear;

    /// <summary>Clears the trail. Otherwise, it would still be visible when a pooled object is reused.</summary>
    protected override void OnDisable() => _pointCount = 0;

    protected override void OnLateUpdate()
    {
        if (Time.Delta <= 0)
            return;
        if (_pointCount == MaxPoints)
            _pointCount--;
        Array.Copy(_positions, 0, _positions, 1, _pointCount);
        Array.Copy(_pointTimes, 0, _pointTimes, 1, _pointCount);
        (_positions[0], _pointTimes[0]) = (Object.Position, Time.Now);
        _pointCount++;
        while (_pointCount > 0 && _pointTimes[_pointCount - 1] < Time.Now - Lifetime * 1.5f)
            _pointCount--;
    }

    protected override void Draw(DrawList list)
    {
        if (_pointCount < 2)
            return;
        var halfWidth = Width * MathF.Sqrt(MathF.Abs(WorldMatrix.GetDeterminant())) / 2;
        var world = Matrix3x2.Identity;
        var (left, right, color) = (Vector2.Zero, Vector2.Zero, Color);
        for (var i = 0; i < _pointCount; i++)
        {
            var tangent = _positions[Math.Min(i + 1, _pointCount - 1)] - _positions[Math.Max(i - 1, 0)];
            if (tangent.LengthSquared() < 1e-8f)
                continue;
            var progress = Math.Min(1, Math.Max((Time.Now - _pointTimes[i]) / Lifetime, (float)i / (_pointCount - 1)));
            var side = Vector2.Normalize(new Vector2(-tangent.Y, tangent.X)) * halfWidth * (1 - progress);
            var next = Emberwatch.Engine.Color.Lerp(Color, EndColor, progress);
            var (nextLeft, nextRight) = (_positions[i] + side, _positions[i] - side);
            if (left != right)
            {
                list.AddTriangle(world, left, color, right, color, nextRight, next, ColorEffects);
                list.AddTriangle(world, left, color, nextLeft, next, nextRight, next, ColorEffects);
            }
            (left, right, color) = (nextLeft, nextRight, next);
        }
    }
}
