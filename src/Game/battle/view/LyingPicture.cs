using System.Numerics;

namespace HVT;

/// <summary>An item on the ground: jumps up when dropped, then hovers above its shadow.</summary>
public sealed class LyingPicture : Visual
{
    private const float Hop = 0.35f; // seconds
    private const float HopHeight = 0.7f; // units
    private const float Float = 0.05f;
    private const float GlintEvery = 2.4f; // seconds
    private const float Glint = 0.22f; // seconds

    private static Sprite? s_shadow;
    private float _born;

    public LyingPicture() => ByFoot = true;

    public Sprite? Sprite { get; set; }

    /// <summary>Scale relative to the sprite's size.</summary>
    public float Size { get; set; } = 1;

    /// <summary>Height above the ground in units. A lifted item is drawn in front of everything that stands on the ground.</summary>
    public float Lift
    {
        get;
        set => (field, SortLayer, Order) = (value, value > 0 ? Sorting.Air : Sorting.Default, value > 0 ? 1 : 0);
    }

    protected override void OnEnable() => (_born, Lift) = (Time.Now, 0);

    protected override void Draw(DrawList list)
    {
        if (Sprite is null)
            return;
        var age = Time.Now - _born;
        var share = Math.Min(1, age / Hop);
        var height = 0.16f + HopHeight * 4 * share * (1 - share) + MathF.Sin(age * 3 + Place.M31 * 2) * Float + Lift;
        var scale = SpriteRenderer.Scale * Size;
        s_shadow ??= Assets.FindSprite("UI.shadow");
        if (s_shadow is not null)
        {
            var width = Sprite.Size.X * scale * 0.7f / s_shadow.Size.X / (1 + height);
            list.Sprite(s_shadow, new Matrix3x2(width, 0, 0, width, 0, -0.02f) * Place, Color);
        }
        list.Sprite(Sprite, new Matrix3x2(scale, 0, 0, scale, 0, height) * Place, Color, Look with { Flash = Gleam(age) });
    }

    /// <summary>
    /// Intensity of a flash that repeats regularly. Its start depends on the position, so that the flashes of several
    /// items form a wave.
    /// </summary>
    private float Gleam(float age)
    {
        var since = (age + (Place.M31 + Place.M32) * 0.25f) % GlintEvery;
        return since is > 0 and < Glint ? 0.7f * MathF.Sin(since / Glint * MathF.PI) : 0;
    }
}
