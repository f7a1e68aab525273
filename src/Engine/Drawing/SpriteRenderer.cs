using System.Numerics;

namespace Emberwatch.Engine;

public enum SpriteMode { Natural, Stretched, Sliced, Tiled }

/// <summary>One sprite in the world.</summary>
public sealed class SpriteRenderer : Visual
{
    /// <summary>Units of the world for each unit of a drawing: the world is drawn at twice the screen's pixels.</summary>
    public const float Scale = 1 / (2 * Camera.PixelsPerUnit);

    public Sprite? Sprite { get; set; }

    /// <summary>Mirrors the drawing at its pivot.</summary>
    public bool FlipX { get; set; }

    /// <inheritdoc cref="FlipX"/>
    public bool FlipY { get; set; }

    /// <summary>How the drawing takes its size: its own, or that of <see cref="Size"/>.</summary>
    public SpriteMode Mode { get; set; }

    /// <summary>Width and height in units of the world, around the drawing's pivot; unused while the mode is natural.</summary>
    public Vector2 Size { get; set; } = Vector2.One;

    /// <summary>A special look, for this sprite alone if it is a copy.</summary>
    public Material? Material { get; set; }

    protected internal override void Draw(DrawList list)
    {
        if (Sprite is null || Color.A <= 0)
            return;
        var flip = new Vector2(FlipX ? -Scale : Scale, FlipY ? -Scale : Scale);
        var place = Scaled(Place, flip);
        if (Material is not null)
            list.Material = Material;
        if (Mode == SpriteMode.Natural)
            list.Sprite(Sprite, place, Color, Look);
        else
        {
            var size = Size / Scale;
            var rect = new Rect(-size * Sprite.Pivot / Sprite.Size, size - size * Sprite.Pivot / Sprite.Size);
            if (Mode == SpriteMode.Stretched)
                list.Stretched(Sprite, rect, place, Color, Look);
            else if (Mode == SpriteMode.Sliced)
                list.Sliced(Sprite, rect, place, Color, Look);
            else
                list.Tiled(Sprite, rect, place, Color, Look);
        }
        if (Material is not null)
            list.Material = null;
    }

    internal static Matrix3x2 Scaled(in Matrix3x2 place, Vector2 by) =>
        new(place.M11 * by.X, place.M12 * by.X, place.M21 * by.Y, place.M22 * by.Y, place.M31, place.M32);
}
