using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Renders the quads of a batch in software, for a range of rows. Must give the same result as the shader: change both together.
/// </summary>
internal readonly ref struct QuadRasterizer
{
    private readonly Screenshot _target;
    private readonly Batch _batch;
    private readonly PageSampler[] _pages;
    private readonly float _pixelRatio;
    private readonly int _left, _right, _top, _bottom;

    public QuadRasterizer(Screenshot target, Dictionary<int, PageSampler> pages, in Batch batch, float pixelRatio, int firstRow, int endRow)
    {
        (_target, _batch, _pixelRatio) = (target, batch, pixelRatio);
        _pages = new PageSampler[batch.PageCount];
        for (var i = 0; i < batch.PageCount; i++)
            _pages[i] = pages[batch.Pages[i]];
        _left = Math.Max(0, (int)MathF.Round(batch.ClipRect.X * pixelRatio));
        _right = Math.Min(target.Width, (int)MathF.Round(batch.ClipRect.Max.X * pixelRatio));
        _top = Math.Max(firstRow, target.Height - (int)MathF.Round(batch.ClipRect.Max.Y * pixelRatio));
        _bottom = Math.Min(endRow, target.Height - (int)MathF.Round(batch.ClipRect.Y * pixelRatio));
    }

    public void Paint(ReadOnlySpan<Vertex> vertices)
    {
        for (var i = 0; i < vertices.Length; i += 4)
            Paint(vertices[i], vertices[i + 1], vertices[i + 2], vertices[i + 3]);
    }

    private void Paint(in Vertex a, in Vertex b, in Vertex c, in Vertex d)
    {
        var isTriangle = c.Position == d.Position;
        var (origin, one, other) = (ToPixel(a), ToPixel(b) - ToPixel(a), ToPixel(d) - ToPixel(a));
        if (!Matrix3x2.Invert(new Matrix3x2(one.X, one.Y, other.X, other.Y, origin.X, origin.Y), out var toQuad))
            return;
        var oppositeCorner = origin + (isTriangle ? Vector2.Zero : one + other);
        var min = Vector2.Min(Vector2.Min(origin, oppositeCorner), Vector2.Min(origin + one, origin + other));
        var max = Vector2.Max(Vector2.Max(origin, oppositeCorner), Vector2.Max(origin + one, origin + other));
        var (firstX, firstY) = (Math.Max(_left, (int)MathF.Floor(min.X)), Math.Max(_top, (int)MathF.Floor(min.Y)));
        var (endX, endY) = (Math.Min(_right, (int)MathF.Ceiling(max.X)), Math.Min(_bottom, (int)MathF.Ceiling(max.Y)));
        if (firstX >= endX || firstY >= endY)
            return;

        var slot = a.Effects >> 24;
        var page = slot < _pages.Length ? _pages[slot] : null;
        var (texture, textureEdgeX, textureEdgeY) = (a.TextureCoordinates, b.TextureCoordinates - a.TextureCoordinates, d.TextureCoordinates - a.TextureCoordinates);
        var level = page is null ? 0 : GetMipmapLevel(page.Size, textureEdgeX, textureEdgeY, toQuad);
        var (colorA, colorB, colorC, colorD) = (PageSampler.Unpack(a.Color), PageSampler.Unpack(b.Color), PageSampler.Unpack(c.Color), PageSampler.Unpack(d.Color));
        var hasSingleColor = a.Color == b.Color && a.Color == c.Color && a.Color == d.Color;
        var effects = PageSampler.Unpack(a.Effects);

        for (var y = firstY; y < endY; y++)
            for (var x = firstX; x < endX; x++)
            {
                var position = Vector2.Transform(new Vector2(x + 0.5f, y + 0.5f), toQuad);
                if (position.X < 0 || position.Y < 0 || (isTriangle ? position.X + position.Y >= 1 : position.X >= 1 || position.Y >= 1))
                    continue;
                var tint = hasSingleColor ? colorA : isTriangle ? colorA + (colorB - colorA) * position.X + (colorD - colorA) * position.Y : Vector4.Lerp(Vector4.Lerp(colorA, colorB, position.X), Vector4.Lerp(colorD, colorC, position.X), position.Y);
                var texel = page is null ? Vector4.One : GetTexel(page, texture + textureEdgeX * position.X + textureEdgeY * position.Y, level);
                ref var background = ref _target.Pixels[y * _target.Width + x];
                var color = ApplyEffects(texel * tint, effects);
                background = PageSampler.Pack(color + PageSampler.Unpack(background) * (1 - color.W));
            }
    }

    private Vector2 ToPixel(in Vertex vertex) => new(vertex.Position.X * _pixelRatio, _target.Height - vertex.Position.Y * _pixelRatio);

    /// <summary>Mipmap level for the size at which a quad is drawn: 0 is full size, 1 half the size.</summary>
    private static float GetMipmapLevel(Vector2 pageSize, Vector2 textureEdgeX, Vector2 textureEdgeY, in Matrix3x2 toQuad)
    {
        var stepX = (textureEdgeX * toQuad.M11 + textureEdgeY * toQuad.M12) * pageSize;
        var stepY = (textureEdgeX * toQuad.M21 + textureEdgeY * toQuad.M22) * pageSize;
        return MathF.Log2(MathF.Max(MathF.Max(stepX.Length(), stepY.Length()), 1e-6f));
    }

    private static Vector4 ApplyEffects(Vector4 color, Vector4 effects)
    {
        var alpha = color.W;
        var luminance = Vector4.Dot(color, new Vector4(0.299f, 0.587f, 0.114f, 0));
        color = Vector4.Lerp(color, new Vector4(luminance), effects.Y);
        color = Vector4.Lerp(color, new Vector4(alpha), effects.X);
        color.W = alpha * (1 - effects.Z);
        return color;
    }

    private Vector4 GetTexel(PageSampler page, Vector2 textureCoordinates, float level)
    {
        if (_batch.Material is not { } material || _batch.Sprite is not { } sprite)
            return page.Sample(textureCoordinates.X, textureCoordinates.Y, level);
        var low = new Vector2(sprite.TextureLeft, sprite.TextureBottom);
        var size = new Vector2(sprite.TextureRight, sprite.TextureTop) - low;
        var spritePosition = (textureCoordinates - low) / size;
        var shifted = low + size * Scroll(spritePosition, material[Material.UOffset], material[Material.VOffset]);
        var color = page.Sample(shifted.X, shifted.Y, level);
        var fill = material.FillColor;
        color = Vector4.Lerp(color, new Vector4(fill.R * color.W, fill.G * color.W, fill.B * color.W, color.W), material[Material.FillPhase]);
        if (material.Mask is not { } mask)
            return color;
        var maskPosition = Scroll(spritePosition, material[Material.MaskUOffset], material[Material.MaskVOffset]);
        return color * _pages[1].Sample(mask.TextureLeft + (mask.TextureRight - mask.TextureLeft) * maskPosition.X, mask.TextureBottom + (mask.TextureTop - mask.TextureBottom) * maskPosition.Y, level).W;
    }

    private static Vector2 Scroll(Vector2 position, float u, float v) => u == 0 && v == 0 ? position : new Vector2(position.X + u - MathF.Floor(position.X + u), position.Y + v - MathF.Floor(position.Y + v));
}
