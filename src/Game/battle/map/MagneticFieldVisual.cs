using System.Numerics;

namespace HVT;

/// <summary>Draws the magnetic field: darkens everything below this object's position, and adds moving smoke along the front edge.</summary>
public sealed class MagneticFieldVisual : Visual
{
    private const float PuffSpacing = 0.85f; // units between smoke puffs

    public MagneticFieldVisual() => SortLayer = SortLayers.Area;

    public Sprite? PuffSprite { get; set; }

    /// <summary>Color at the front edge. Fades to <see cref="Visual.Color"/> over a distance of <see cref="GradientLength"/>.</summary>
    public Color EdgeColor { get; set; }

    /// <summary>Length of the color gradient, in units.</summary>
    public float GradientLength { get; set; } = 3;

    protected override void Draw(DrawList list)
    {
        var front = WorldMatrix.M32;
        if (Camera.Main is not { } camera || front < camera.Min.Y - 2)
            return;
        var (left, right, bottom) = (camera.Min.X - 1, camera.Max.X + 1, camera.Min.Y - 1);
        var darkestY = front - GradientLength;
        if (darkestY > bottom)
            list.AddRect(new Rect(left, bottom, right - left, darkestY - bottom), Matrix3x2.Identity, Color);
        list.AddRect(new Rect(left, darkestY, right - left, GradientLength), Matrix3x2.Identity, Color, Color, EdgeColor, EdgeColor);
        for (var i = (int)MathF.Floor(left / PuffSpacing); i * PuffSpacing <= right; i++)
        {
            var phase = i * 2.4f; // so that adjacent puffs don't move in sync
            var size = SpriteRenderer.Scale * (1.5f + 0.35f * MathF.Sin(phase * 3));
            var position = new Vector2(i * PuffSpacing, front + 0.16f * MathF.Sin(Time.Now * 1.7f + phase));
            list.AddSprite(PuffSprite, Matrix3x2.CreateScale(size) * Matrix3x2.CreateRotation(0.25f * MathF.Sin(Time.Now + phase)) * Matrix3x2.CreateTranslation(position), EdgeColor);
        }
    }
}
