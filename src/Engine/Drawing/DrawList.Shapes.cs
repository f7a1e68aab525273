using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>The side from which an image is partially filled, or the direction of a radial fill.</summary>
public enum FillFrom { Left, Right, Bottom, Top, Clockwise, CounterClockwise }

/// <summary>Drawing methods for sprites and plain shapes. Nothing is drawn if the sprite is null.</summary>
public sealed partial class DrawList
{
    /// <summary>Draws a sprite at its natural size, with its pivot at the origin of the transform.</summary>
    public void AddSprite(Sprite? sprite, in Matrix3x2 transform, Color color, ColorEffects effects = default)
    {
        if (sprite is null)
            return;
        var toScreen = transform * ViewMatrix;
        var min = sprite.Min - sprite.Pivot;
        var size = sprite.Max - sprite.Min;
        var right = new Vector2(toScreen.M11, toScreen.M12) * size.X;
        var up = new Vector2(toScreen.M21, toScreen.M22) * size.Y;
        var corner = Vector2.Transform(min, toScreen);
        Add(sprite.PageIndex, sprite, corner, corner + right, corner + right + up, corner + up, sprite.TextureLeft, sprite.TextureBottom, sprite.TextureRight, sprite.TextureTop, PackColor(color), effects.PackedValue);
    }

    /// <summary>Stretches a sprite over a rectangle, including the sprite's transparent margins.</summary>
    public void AddStretchedSprite(Sprite? sprite, Rect rect, in Matrix3x2 transform, Color color, ColorEffects effects = default)
    {
        if (sprite is not null)
            AddSpritePart(sprite, GetFullRect(sprite), rect, transform * ViewMatrix, PackColor(color), effects.PackedValue);
    }

    /// <summary>
    /// Draws a nine-slice sprite. Corners are scaled by <paramref name="cornerScale"/>, less if the rectangle is too small.
    /// </summary>
    public void AddSlicedSprite(Sprite? sprite, Rect rect, in Matrix3x2 transform, Color color, ColorEffects effects = default, float cornerScale = 1, bool center = true)
    {
        if (sprite is null)
            return;
        var slice = sprite.SliceBorders;
        var toScreen = transform * ViewMatrix;
        var (tint, packedEffects) = (PackColor(color), effects.PackedValue);
        if (slice.IsEmpty)
        {
            AddSpritePart(sprite, GetFullRect(sprite), rect, toScreen, tint, packedEffects);
            return;
        }
        var shrinkX = cornerScale * MathF.Min(1, rect.Width / MathF.Max(1e-3f, (slice.Left + slice.Right) * cornerScale));
        var shrinkY = cornerScale * MathF.Min(1, rect.Height / MathF.Max(1e-3f, (slice.Top + slice.Bottom) * cornerScale));
        ReadOnlySpan<float> fromX = [0, slice.Left, sprite.Size.X - slice.Right, sprite.Size.X];
        ReadOnlySpan<float> fromY = [0, slice.Bottom, sprite.Size.Y - slice.Top, sprite.Size.Y];
        Span<float> toX = [rect.X, rect.X + slice.Left * shrinkX, rect.X + rect.Width - slice.Right * shrinkX, rect.X + rect.Width];
        Span<float> toY = [rect.Y, rect.Y + slice.Bottom * shrinkY, rect.Y + rect.Height - slice.Top * shrinkY, rect.Y + rect.Height];
        if (toScreen.M12 == 0 && toScreen.M21 == 0 && MathF.Abs(toScreen.M11 - 1) < 1e-3f && MathF.Abs(toScreen.M22 - 1) < 1e-3f)
        {
            AlignToPixels(toX, toScreen.M31);
            AlignToPixels(toY, toScreen.M32);
        }
        for (var y = 0; y < 3; y++)
            for (var x = 0; x < 3; x++)
                if (center || x != 1 || y != 1)
                    AddSpritePart(sprite, GetSlice(fromX, fromY, x, y), GetSlice(toX, toY, x, y), toScreen, tint, packedEffects);
    }

    /// <summary>Fills a rectangle with copies of a sprite, from the lower left corner.</summary>
    /// <param name="offset">Shifts the pattern, in widths and heights of a copy.</param>
    public void AddTiledSprite(Sprite? sprite, Rect rect, in Matrix3x2 transform, Color color, ColorEffects effects = default, float spriteScale = 1, Vector2 offset = default)
    {
        if (sprite is null || rect.Width <= 0 || rect.Height <= 0)
            return;
        var size = sprite.Size * spriteScale;
        var toScreen = transform * ViewMatrix;
        var (tint, packedEffects) = (PackColor(color), effects.PackedValue);
        var start = new Vector2(offset.X - MathF.Ceiling(offset.X), offset.Y - MathF.Ceiling(offset.Y)) * size;
        for (var y = start.Y; y < rect.Height; y += size.Y)
            for (var x = start.X; x < rect.Width; x += size.X)
            {
                var (left, bottom) = (MathF.Max(0, -x), MathF.Max(0, -y));
                var (right, top) = (MathF.Min(size.X, rect.Width - x), MathF.Min(size.Y, rect.Height - y));
                if (right > left && top > bottom)
                    AddSpritePart(sprite, new Rect(left / spriteScale, bottom / spriteScale, (right - left) / spriteScale, (top - bottom) / spriteScale),
                        new Rect(rect.X + x + left, rect.Y + y + bottom, right - left, top - bottom), toScreen, tint, packedEffects);
            }
    }

    /// <summary>Draws a partially filled sprite, for progress bars: filled from one side, or radially from the top.</summary>
    public void AddFilledSprite(Sprite? sprite, Rect rect, in Matrix3x2 transform, Color color, float fraction, FillFrom from, ColorEffects effects = default)
    {
        if (sprite is null || fraction <= 0)
            return;
        fraction = MathF.Min(fraction, 1);
        if (fraction == 1)
            AddStretchedSprite(sprite, rect, transform, color, effects);
        else if (from >= FillFrom.Clockwise)
            AddRadialFill(sprite, rect, transform * ViewMatrix, PackColor(color), effects.PackedValue, fraction, from == FillFrom.Clockwise);
        else
        {
            var part = from switch
            {
                FillFrom.Left => new Rect(0, 0, fraction, 1),
                FillFrom.Right => new Rect(1 - fraction, 0, fraction, 1),
                FillFrom.Bottom => new Rect(0, 0, 1, fraction),
                _ => new Rect(0, 1 - fraction, 1, fraction),
            };
            AddSpritePart(sprite, GetSubRect(GetFullRect(sprite), part), GetSubRect(rect, part), transform * ViewMatrix, PackColor(color), effects.PackedValue);
        }
    }

    public void AddRect(Rect rect, in Matrix3x2 transform, Color color, ColorEffects effects = default) => AddRect(rect, transform, color, color, color, color, effects);

    public void AddRect(Rect rect, in Matrix3x2 transform, Color lowerLeft, Color lowerRight, Color upperRight, Color upperLeft, ColorEffects effects = default)
    {
        var toScreen = transform * ViewMatrix;
        AddGradient(Vector2.Transform(rect.Min, toScreen), Vector2.Transform(new Vector2(rect.X + rect.Width, rect.Y), toScreen),
            Vector2.Transform(rect.Max, toScreen), Vector2.Transform(new Vector2(rect.X, rect.Y + rect.Height), toScreen),
            PackColor(lowerLeft), PackColor(lowerRight), PackColor(upperRight), PackColor(upperLeft), effects);
    }

    public void AddTriangle(in Matrix3x2 transform, Vector2 a, Color colorA, Vector2 b, Color colorB, Vector2 c, Color colorC, ColorEffects effects = default)
    {
        var toScreen = transform * ViewMatrix;
        var (last, lastColor) = (Vector2.Transform(c, toScreen), PackColor(colorC));
        AddGradient(Vector2.Transform(a, toScreen), Vector2.Transform(b, toScreen), last, last, PackColor(colorA), PackColor(colorB), lastColor, lastColor, effects);
    }

    private void AddGradient(Vector2 a, Vector2 b, Vector2 c, Vector2 d, uint colorA, uint colorB, uint colorC, uint colorD, ColorEffects effects)
    {
        var quadIndex = _quadCount;
        Add(-1, null, a, b, c, d, 0, 0, 0, 0, colorA | colorB | colorC | colorD, effects.PackedValue); // skipped only if all corners are invisible
        if (_quadCount == quadIndex)
            return;
        var corners = _vertices.AsSpan(quadIndex * 4, 4);
        (corners[0].Color, corners[1].Color, corners[2].Color, corners[3].Color) = (colorA, colorB, colorC, colorD);
    }

    /// <summary>
    /// Aligns the edges of the slices of a nine-slice sprite to window pixels. Otherwise, there would be thin gaps between them.
    /// </summary>
    private static void AlignToPixels(Span<float> edges, float shift)
    {
        foreach (ref var edge in edges)
            edge = MathF.Floor((edge + shift) * Screen.PixelRatio + 0.5f) / Screen.PixelRatio - shift;
    }

    private static Rect GetFullRect(Sprite sprite) => new(0, 0, sprite.Size.X, sprite.Size.Y);

    private static Rect GetSubRect(Rect rect, Rect fractions) =>
        new(rect.X + rect.Width * fractions.X, rect.Y + rect.Height * fractions.Y, rect.Width * fractions.Width, rect.Height * fractions.Height);

    private static Rect GetSlice(ReadOnlySpan<float> x, ReadOnlySpan<float> y, int column, int row) =>
        new(x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]);

    /// <summary>
    /// Draws part of a sprite onto a rectangle. Skips the sprite's transparent margins, which aren't stored on the texture page.
    /// </summary>
    private void AddSpritePart(Sprite sprite, Rect source, Rect target, in Matrix3x2 toScreen, uint color, uint effects)
    {
        var min = Vector2.Max(source.Min, sprite.Min);
        var max = Vector2.Min(source.Max, sprite.Max);
        if (min.X >= max.X || min.Y >= max.Y || target.Width <= 0 || target.Height <= 0)
            return;
        var stretch = target.Size / source.Size;
        var low = target.Min + (min - source.Min) * stretch;
        var size = (max - min) * stretch;
        var right = new Vector2(toScreen.M11, toScreen.M12) * size.X;
        var up = new Vector2(toScreen.M21, toScreen.M22) * size.Y;
        var corner = Vector2.Transform(low, toScreen);
        var first = GetTextureCoordinates(sprite, min);
        var last = GetTextureCoordinates(sprite, max);
        Add(sprite.PageIndex, sprite, corner, corner + right, corner + right + up, corner + up, first.X, first.Y, last.X, last.Y, color, effects);
    }

    private static Vector2 GetTextureCoordinates(Sprite sprite, Vector2 point)
    {
        var fraction = (point - sprite.Min) / (sprite.Max - sprite.Min);
        return new Vector2(sprite.TextureLeft + (sprite.TextureRight - sprite.TextureLeft) * fraction.X, sprite.TextureBottom + (sprite.TextureTop - sprite.TextureBottom) * fraction.Y);
    }

    /// <summary>Draws a radial fill: up to five triangles around the center, divided at the corners of the rectangle.</summary>
    private void AddRadialFill(Sprite sprite, Rect rect, in Matrix3x2 toScreen, uint color, uint effects, float fraction, bool clockwise)
    {
        // Leave out the sprite's transparent margins, which aren't stored on the texture page.
        rect = GetSubRect(rect, new Rect(sprite.Min / sprite.Size, sprite.Max / sprite.Size));
        var side = clockwise ? 1f : -1f;
        ReadOnlySpan<Vector2> corners = [new(0, 1), new(side, 1), new(side, -1), new(-side, -1), new(-side, 1), new(0, 1)];
        ReadOnlySpan<float> cornerFractions = [0, 0.125f, 0.375f, 0.625f, 0.875f, 1];
        for (var i = 0; i < 5 && fraction > cornerFractions[i]; i++)
        {
            var end = corners[i + 1];
            if (fraction < cornerFractions[i + 1])
            {
                var (sin, cos) = MathF.SinCos(fraction * MathF.Tau);
                end = new Vector2(sin * side, cos) / MathF.Max(MathF.Abs(sin), MathF.Abs(cos));
            }
            AddTriangle(sprite, rect, toScreen, color, effects, corners[i], end);
        }
    }

    /// <summary>
    /// Draws a triangle between the center of the rectangle and two points on its border. (-1, -1) is the lower left corner of
    /// the rectangle, (1, 1) the upper right one.
    /// </summary>
    private void AddTriangle(Sprite sprite, Rect rect, in Matrix3x2 toScreen, uint color, uint effects, Vector2 one, Vector2 other)
    {
        var (half, middle) = (rect.Size / 2, rect.Center);
        var last = Vector2.Transform(middle + other * half, toScreen);
        var quadIndex = _quadCount;
        Add(sprite.PageIndex, sprite, Vector2.Transform(middle, toScreen), Vector2.Transform(middle + one * half, toScreen), last, last, 0, 0, 0, 0, color, effects);
        if (_quadCount == quadIndex)
            return;
        var low = new Vector2(sprite.TextureLeft, sprite.TextureBottom);
        var size = new Vector2(sprite.TextureRight, sprite.TextureTop) - low;
        var corners = _vertices.AsSpan(quadIndex * 4, 4);
        corners[0].TextureCoordinates = low + size / 2;
        corners[1].TextureCoordinates = low + size * (Vector2.One + one) / 2;
        corners[2].TextureCoordinates = corners[3].TextureCoordinates = low + size * (Vector2.One + other) / 2;
    }
}
