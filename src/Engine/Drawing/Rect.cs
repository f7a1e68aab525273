using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>An axis-aligned rectangle. Y points up, so <see cref="Min"/> is the lower left corner.</summary>
public readonly record struct Rect(float X, float Y, float Width, float Height)
{
    public Rect(Vector2 min, Vector2 max) : this(min.X, min.Y, max.X - min.X, max.Y - min.Y) { }

    public Vector2 Min => new(X, Y);
    public Vector2 Max => new(X + Width, Y + Height);
    public Vector2 Size => new(Width, Height);
    public Vector2 Center => new(X + Width / 2, Y + Height / 2);

    /// <summary>Points on the left and lower edges are inside, points on the right and upper edges aren't.</summary>
    public bool Contains(Vector2 point) => point.X >= X && point.Y >= Y && point.X < X + Width && point.Y < Y + Height;

    /// <summary>Rectangles that only touch don't overlap.</summary>
    public bool Overlaps(Rect other) =>
        X < other.X + other.Width && other.X < X + Width && Y < other.Y + other.Height && other.Y < Y + Height;

    /// <summary>Returns the intersection, which is empty if the rectangles don't overlap.</summary>
    public Rect Intersect(Rect other)
    {
        var min = Vector2.Max(Min, other.Min);
        return new Rect(min, Vector2.Max(min, Vector2.Min(Max, other.Max)));
    }

    public Rect Shrink(Borders borders) => new(X + borders.Left, Y + borders.Bottom, Width - borders.Left - borders.Right, Height - borders.Top - borders.Bottom);

    /// <summary>Transforms the rectangle and returns its axis-aligned bounding box.</summary>
    public Rect Transform(in Matrix3x2 transform)
    {
        var middle = Vector2.Transform(Center, transform);
        var half = new Vector2(
            (MathF.Abs(transform.M11) * Width + MathF.Abs(transform.M21) * Height) / 2,
            (MathF.Abs(transform.M12) * Width + MathF.Abs(transform.M22) * Height) / 2);
        return new Rect(middle - half, middle + half);
    }
}
