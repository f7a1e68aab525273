using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>The side or direction from which an image is partially filled.</summary>
public enum FillFrom { Left, Right, Bottom, Top, Clockwise, CounterClockwise }

/// <summary>Drawing methods for sprites and plain shapes. Nothing is drawn if the sprite is null.</summary>
public sealed partial class DrawList
{
    /// <summary>Draws a sprite at its natural size, with its pivot at the origin of the transform.</summary>
    public void Sprite(Sprite? sprite, in Matrix3x2 place, Color color, Look look = default)
    {
        if (sprite is null)
            return;
        var to = place * View;
        var min = sprite.Min - sprite.Pivot;
        var size = sprite.Max - sprite.Min;
        var right = new Vector2(to.M11, to.M12) * size.X;
        var up = new Vector2(to.M21, to.M22) * size.Y;
        var corner = Vector2.Transform(min, to);
        Add(sprite.Page, sprite, corner, corner + right, corner + right + up, corner + up, sprite.Left, sprite.Bottom, sprite.Right, sprite.Top, Pack(color), look.Packed);
    }

    /// <summary>Stretches a sprite over a rectangle, including the sprite's transparent margins.</summary>
    public void Stretched(Sprite? sprite, Rect rect, in Matrix3x2 place, Color color, Look look = default)
    {
        if (sprite is not null)
            Piece(sprite, Whole(sprite), rect, place * View, Pack(color), look.Packed);
    }

    /// <summary>Draws a nine-slice sprite. Corners are scaled by <paramref name="corner"/>, or less if there is no room.</summary>
    public void Sliced(Sprite? sprite, Rect rect, in Matrix3x2 place, Color color, Look look = default, float corner = 1, bool center = true)
    {
        if (sprite is null)
            return;
        var slice = sprite.Slice;
        var to = place * View;
        var (tint, effects) = (Pack(color), look.Packed);
        if (slice.IsEmpty)
        {
            Piece(sprite, Whole(sprite), rect, to, tint, effects);
            return;
        }
        var shrinkX = corner * MathF.Min(1, rect.Width / MathF.Max(1e-3f, (slice.Left + slice.Right) * corner));
        var shrinkY = corner * MathF.Min(1, rect.Height / MathF.Max(1e-3f, (slice.Top + slice.Bottom) * corner));
        ReadOnlySpan<float> fromX = [0, slice.Left, sprite.Size.X - slice.Right, sprite.Size.X];
        ReadOnlySpan<float> fromY = [0, slice.Bottom, sprite.Size.Y - slice.Top, sprite.Size.Y];
        Span<float> toX = [rect.X, rect.X + slice.Left * shrinkX, rect.X + rect.Width - slice.Right * shrinkX, rect.X + rect.Width];
        Span<float> toY = [rect.Y, rect.Y + slice.Bottom * shrinkY, rect.Y + rect.Height - slice.Top * shrinkY, rect.Y + rect.Height];
        if (to.M12 == 0 && to.M21 == 0 && MathF.Abs(to.M11 - 1) < 1e-3f && MathF.Abs(to.M22 - 1) < 1e-3f)
        {
            OnPixels(toX, to.M31);
            OnPixels(toY, to.M32);
        }
        for (var y = 0; y < 3; y++)
            for (var x = 0; x < 3; x++)
                if (center || x != 1 || y != 1)
                    Piece(sprite, Between(fromX, fromY, x, y), Between(toX, toY, x, y), to, tint, effects);
    }

    /// <summary>Fills a rectangle with copies of a sprite, from the lower left corner. The offset is in tiles.</summary>
    public void Tiled(Sprite? sprite, Rect rect, in Matrix3x2 place, Color color, Look look = default, float tile = 1, Vector2 offset = default)
    {
        if (sprite is null || rect.Width <= 0 || rect.Height <= 0)
            return;
        var size = sprite.Size * tile;
        var to = place * View;
        var (tint, effects) = (Pack(color), look.Packed);
        var start = new Vector2(offset.X - MathF.Ceiling(offset.X), offset.Y - MathF.Ceiling(offset.Y)) * size;
        for (var y = start.Y; y < rect.Height; y += size.Y)
            for (var x = start.X; x < rect.Width; x += size.X)
            {
                var (left, bottom) = (MathF.Max(0, -x), MathF.Max(0, -y));
                var (right, top) = (MathF.Min(size.X, rect.Width - x), MathF.Min(size.Y, rect.Height - y));
                if (right > left && top > bottom)
                    Piece(sprite, new Rect(left / tile, bottom / tile, (right - left) / tile, (top - bottom) / tile),
                        new Rect(rect.X + x + left, rect.Y + y + bottom, right - left, top - bottom), to, tint, effects);
            }
    }

    /// <summary>Draws part of a sprite, for progress bars: from one side, or around the center starting at the top.</summary>
    public void Filled(Sprite? sprite, Rect rect, in Matrix3x2 place, Color color, float share, FillFrom from, Look look = default)
    {
        if (sprite is null || share <= 0)
            return;
        share = MathF.Min(share, 1);
        if (share == 1)
            Stretched(sprite, rect, place, color, look);
        else if (from >= FillFrom.Clockwise)
            Wedge(sprite, rect, place * View, Pack(color), look.Packed, share, from == FillFrom.Clockwise);
        else
        {
            var part = from switch
            {
                FillFrom.Left => new Rect(0, 0, share, 1),
                FillFrom.Right => new Rect(1 - share, 0, share, 1),
                FillFrom.Bottom => new Rect(0, 0, 1, share),
                _ => new Rect(0, 1 - share, 1, share),
            };
            Piece(sprite, Part(Whole(sprite), part), Part(rect, part), place * View, Pack(color), look.Packed);
        }
    }

    public void Area(Rect rect, in Matrix3x2 place, Color color, Look look = default) => Area(rect, place, color, color, color, color, look);

    public void Area(Rect rect, in Matrix3x2 place, Color lowerLeft, Color lowerRight, Color upperRight, Color upperLeft, Look look = default)
    {
        var to = place * View;
        var before = _quads;
        Add(-1, null, Vector2.Transform(rect.Min, to), Vector2.Transform(new Vector2(rect.X + rect.Width, rect.Y), to),
            Vector2.Transform(rect.Max, to), Vector2.Transform(new Vector2(rect.X, rect.Y + rect.Height), to), 0, 0, 0, 0, Pack(lowerLeft), look.Packed);
        if (_quads == before || lowerLeft == lowerRight && lowerLeft == upperRight && lowerLeft == upperLeft)
            return;
        var corners = _vertices.AsSpan(before * 4, 4);
        corners[1].Color = Pack(lowerRight);
        corners[2].Color = Pack(upperRight);
        corners[3].Color = Pack(upperLeft);
    }

    public void Triangle(in Matrix3x2 place, Vector2 a, Color colorA, Vector2 b, Color colorB, Vector2 c, Color colorC, Look look = default)
    {
        var to = place * View;
        var before = _quads;
        var last = Vector2.Transform(c, to);
        Add(-1, null, Vector2.Transform(a, to), Vector2.Transform(b, to), last, last, 0, 0, 0, 0, Pack(colorA), look.Packed);
        if (_quads == before)
            return;
        var corners = _vertices.AsSpan(before * 4, 4);
        corners[1].Color = Pack(colorB);
        corners[2].Color = corners[3].Color = Pack(colorC);
    }

    /// <summary>Aligns the edges of slices to window pixels. Otherwise, thin lines would be visible between the slices.</summary>
    private static void OnPixels(Span<float> edges, float shift)
    {
        foreach (ref var edge in edges)
            edge = MathF.Floor((edge + shift) * Screen.Sharpness + 0.5f) / Screen.Sharpness - shift;
    }

    private static Rect Whole(Sprite sprite) => new(0, 0, sprite.Size.X, sprite.Size.Y);

    private static Rect Part(Rect of, Rect share) =>
        new(of.X + of.Width * share.X, of.Y + of.Height * share.Y, of.Width * share.Width, of.Height * share.Height);

    private static Rect Between(ReadOnlySpan<float> x, ReadOnlySpan<float> y, int column, int row) =>
        new(x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]);

    /// <summary>Draws part of a sprite onto a rectangle. Skips the transparent margins, which aren't stored on the page.</summary>
    private void Piece(Sprite sprite, Rect from, Rect onto, in Matrix3x2 to, uint color, uint effects)
    {
        var min = Vector2.Max(from.Min, sprite.Min);
        var max = Vector2.Min(from.Max, sprite.Max);
        if (min.X >= max.X || min.Y >= max.Y || onto.Width <= 0 || onto.Height <= 0)
            return;
        var stretch = onto.Size / from.Size;
        var low = onto.Min + (min - from.Min) * stretch;
        var size = (max - min) * stretch;
        var right = new Vector2(to.M11, to.M12) * size.X;
        var up = new Vector2(to.M21, to.M22) * size.Y;
        var corner = Vector2.Transform(low, to);
        var first = OnPage(sprite, min);
        var last = OnPage(sprite, max);
        Add(sprite.Page, sprite, corner, corner + right, corner + right + up, corner + up, first.X, first.Y, last.X, last.Y, color, effects);
    }

    private static Vector2 OnPage(Sprite sprite, Vector2 point)
    {
        var share = (point - sprite.Min) / (sprite.Max - sprite.Min);
        return new Vector2(sprite.Left + (sprite.Right - sprite.Left) * share.X, sprite.Bottom + (sprite.Top - sprite.Bottom) * share.Y);
    }

    /// <summary>
    /// Draws a radial fill with up to five triangles around the center. They end at the corners of the rectangle and at the
    /// current angle. Skips the transparent margins: on the texture page there are other sprites in their place.
    /// </summary>
    private void Wedge(Sprite sprite, Rect rect, in Matrix3x2 to, uint color, uint effects, float share, bool clockwise)
    {
        rect = Part(rect, new Rect(sprite.Min / sprite.Size, sprite.Max / sprite.Size));
        var side = clockwise ? 1f : -1f;
        ReadOnlySpan<Vector2> corners = [new(0, 1), new(side, 1), new(side, -1), new(-side, -1), new(-side, 1), new(0, 1)];
        ReadOnlySpan<float> passed = [0, 0.125f, 0.375f, 0.625f, 0.875f, 1];
        for (var i = 0; i < 5 && share > passed[i]; i++)
        {
            var end = corners[i + 1];
            if (share < passed[i + 1])
            {
                var (sin, cos) = MathF.SinCos(share * MathF.Tau);
                end = new Vector2(sin * side, cos) / MathF.Max(MathF.Abs(sin), MathF.Abs(cos));
            }
            Triangle(sprite, rect, to, color, effects, corners[i], end);
        }
    }

    /// <summary>Draws a triangle between the center and two points on the border, given in the range -1 to 1.</summary>
    private void Triangle(Sprite sprite, Rect rect, in Matrix3x2 to, uint color, uint effects, Vector2 one, Vector2 other)
    {
        var (half, middle) = (rect.Size / 2, rect.Center);
        var last = Vector2.Transform(middle + other * half, to);
        var before = _quads;
        Add(sprite.Page, sprite, Vector2.Transform(middle, to), Vector2.Transform(middle + one * half, to), last, last, 0, 0, 0, 0, color, effects);
        if (_quads == before)
            return;
        var low = new Vector2(sprite.Left, sprite.Bottom);
        var size = new Vector2(sprite.Right, sprite.Top) - low;
        var corners = _vertices.AsSpan(before * 4, 4);
        corners[0].Texture = low + size / 2;
        corners[1].Texture = low + size * (Vector2.One + one) / 2;
        corners[2].Texture = corners[3].Texture = low + size * (Vector2.One + other) / 2;
    }
}
