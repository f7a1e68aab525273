using System.Numerics;

namespace HVT;

/// <summary>An item on the ground: jumps up when dropped, then hovers above its shadow.</summary>
public sealed class DroppedItemVisual : Visual
{
    private const float HopDuration = 0.35f; // seconds
    private const float HopHeight = 0.7f; // units
    private const float HoverAmplitude = 0.05f;
    private const float FlashInterval = 2.4f; // seconds
    private const float FlashDuration = 0.22f; // seconds

    private static Sprite? s_shadow;
    private float _spawnTime;

    public DroppedItemVisual() => SortByY = true;

    public Sprite? Sprite { get; set; }

    /// <summary>Scale relative to the sprite's size.</summary>
    public float Size { get; set; } = 1;

    /// <summary>Height above the ground in units. A lifted item is drawn in front of everything that stands on the ground.</summary>
    public float Elevation
    {
        get;
        set => (field, SortLayer, Order) = (value, value > 0 ? SortLayers.Air : SortLayers.Default, value > 0 ? 1 : 0);
    }

    protected override void OnEnable() => (_spawnTime, Elevation) = (Time.Now, 0);

    protected override void Draw(DrawList list)
    {
        if (Sprite is null)
            return;
        var age = Time.Now - _spawnTime;
        var progress = Math.Min(1, age / HopDuration);
        var height = 0.16f + HopHeight * 4 * progress * (1 - progress) + MathF.Sin(age * 3 + WorldMatrix.M31 * 2) * HoverAmplitude + Elevation;
        var scale = SpriteRenderer.Scale * Size;
        s_shadow ??= Assets.FindSprite("UI.shadow");
        if (s_shadow is not null)
        {
            var width = Sprite.Size.X * scale * 0.7f / s_shadow.Size.X / (1 + height);
            list.AddSprite(s_shadow, new Matrix3x2(width, 0, 0, width, 0, -0.02f) * WorldMatrix, Color);
        }
        list.AddSprite(Sprite, new Matrix3x2(scale, 0, 0, scale, 0, height) * WorldMatrix, Color, ColorEffects with { Flash = GetFlashStrength(age) });
    }

    /// <summary>
    /// Returns the intensity of a flash that repeats regularly. The flash starts at a time that depends on the item's
    /// position, so that the flashes of several items form a wave.
    /// </summary>
    private float GetFlashStrength(float age)
    {
        var elapsed = (age + (WorldMatrix.M31 + WorldMatrix.M32) * 0.25f) % FlashInterval;
        return elapsed is > 0 and < FlashDuration ? 0.7f * MathF.Sin(elapsed / FlashDuration * MathF.PI) : 0;
    }
}
