using System.Numerics;

namespace Emberwatch.Engine;

public enum SpriteMode { Natural, Stretched, Sliced, Tiled }

public sealed class SpriteRenderer : Visual
{
    /// <summary>World units per sprite pixel. The sprites of the world have twice the resolution of the screen.</summary>
    public const float Scale = 1 / (2 * Camera.PixelsPerUnit);

    public Sprite? Sprite { get; set; }

    /// <summary>Mirrors the sprite at its pivot.</summary>
    public bool FlipX { get; set; }

    /// <inheritdoc cref="FlipX"/>
    public bool FlipY { get; set; }

    /// <summary>How the sprite fills <see cref="Size"/>, or that it keeps its natural size.</summary>
    public SpriteMode Mode { get; set; }

    /// <summary>Width and height in world units. Ignored in the mode <see cref="SpriteMode.Natural"/>.</summary>
    public Vector2 Size { get; set; } = Vector2.One;

    /// <summary>Shader effect, or null. To change its parameters for this sprite only, use a copy of the material.</summary>
    public Material? Material { get; set; }

    protected internal override void Draw(DrawList list)
    {
        if (Sprite is null || Color.A <= 0)
            return;
        var flip = new Vector2(FlipX ? -Scale : Scale, FlipY ? -Scale : Scale);
        var transform = ApplyScale(WorldMatrix, flip);
        if (Material is not null)
            list.Material = Material;
        if (Mode == SpriteMode.Natural)
            list.AddSprite(Sprite, transform, Color, ColorEffects);
        else
        {
            var size = Size / Scale;
            var rect = new Rect(-size * Sprite.Pivot / Sprite.Size, size - size * Sprite.Pivot / Sprite.Size);
            if (Mode == SpriteMode.Stretched)
                list.AddStretchedSprite(Sprite, rect, transform, Color, ColorEffects);
            else if (Mode == SpriteMode.Sliced)
                list.AddSlicedSprite(Sprite, rect, transform, Color, ColorEffects);
            else
                list.AddTiledSprite(Sprite, rect, transform, Color, ColorEffects);
        }
        if (Material is not null)
            list.Material = null;
    }

    internal static Matrix3x2 ApplyScale(in Matrix3x2 transform, Vector2 scale) =>
        new(transform.M11 * scale.X, transform.M12 * scale.X, transform.M21 * scale.Y, transform.M22 * scale.Y, transform.M31, transform.M32);
}
