using System.Numerics;

namespace HVT;

/// <summary>Particles like leaves, snow or sparks. Those that leave the view reappear on the opposite side.</summary>
public sealed class Drift : Visual
{
    private readonly Sprite? _sprite;
    private readonly MapResourceData.Drift _look;
    private readonly (Vector2 Place, float Scale, float Speed, float Turn)[] _flakes; // Turn: rotation in degrees

    public Drift(MapResourceData.Drift look)
    {
        SortLayer = Sorting.Top;
        (_look, _sprite, Color) = (look, Assets.FindSprite(look.sprite), Color.Parse(look.tint));
        var random = new Random(look.count);
        _flakes = new (Vector2, float, float, float)[look.count];
        for (var i = 0; i < _flakes.Length; i++)
            _flakes[i] = (new Vector2(random.NextSingle(), random.NextSingle()) * 100, look.scale[0] + random.NextSingle() * (look.scale[1] - look.scale[0]), 0.7f + random.NextSingle() * 0.6f, random.NextSingle() * 360);
    }

    protected override void OnUpdate()
    {
        var velocity = new Vector2(_look.velocity[0], _look.velocity[1]);
        foreach (ref var flake in _flakes.AsSpan())
        {
            var way = flake.Speed * Time.Delta;
            flake.Place = Folded(flake.Place + velocity * way);
            flake.Turn += _look.spin * way;
        }
    }

    protected override void Draw(DrawList list)
    {
        foreach (var (at, scale, _, turn) in _flakes)
        {
            var place = Matrix3x2.CreateScale(scale * SpriteRenderer.Scale) * Matrix3x2.CreateRotation(turn * (MathF.PI / 180)) * Matrix3x2.CreateTranslation(Folded(at));
            list.Sprite(_sprite, place, Color);
        }
    }

    /// <summary>Wraps a position outside the view around to the opposite side.</summary>
    private static Vector2 Folded(Vector2 at)
    {
        if (Camera.Main is not { } camera)
            return at;
        var (min, size) = (camera.Min - Vector2.One, camera.Max - camera.Min + new Vector2(2));
        var fields = (at - min) / size;
        return at - new Vector2(MathF.Floor(fields.X), MathF.Floor(fields.Y)) * size;
    }
}

/// <summary>Stretches a sprite over the whole view.</summary>
public sealed class CameraCover(Sprite? sprite) : Visual
{
    protected override void Draw(DrawList list)
    {
        if (Camera.Main is { } camera)
            list.Stretched(sprite, new Rect(camera.Min, camera.Max), System.Numerics.Matrix3x2.Identity, Color, Look);
    }
}

/// <summary>Fills the whole view with a color and fades out.</summary>
public sealed class Flash : Visual
{
    private float _age;

    public Flash() => SortLayer = Sorting.Top;

    /// <summary>Duration in scaled seconds.</summary>
    public float Seconds { get; set; } = 0.4f;

    protected override void OnEnable() => _age = 0;

    protected override void OnUpdate() => _age += Time.Delta;

    protected override void Draw(DrawList list)
    {
        if (Camera.Main is { } camera && _age < Seconds)
            list.Area(new Rect(camera.Min, camera.Max), System.Numerics.Matrix3x2.Identity, Color.Fade(1 - _age / Seconds));
    }
}
