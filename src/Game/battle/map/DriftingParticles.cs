using System.Numerics;

namespace HVT;

/// <summary>Particles like leaves, snow or sparks. Those that leave the view reappear on the opposite side.</summary>
public sealed class DriftingParticles : Visual
{
    private readonly Sprite? _sprite;
    private readonly MapResourceData.ParticleData _settings;
    private readonly (Vector2 Position, float Scale, float Speed, float Rotation)[] _particles; // rotation in degrees

    public DriftingParticles(MapResourceData.ParticleData settings)
    {
        SortLayer = SortLayers.Top;
        (_settings, _sprite, Color) = (settings, Assets.FindSprite(settings.sprite), Color.Parse(settings.tint));
        var random = new Random(settings.count);
        _particles = new (Vector2, float, float, float)[settings.count];
        for (var i = 0; i < _particles.Length; i++)
            _particles[i] = (new Vector2(random.NextSingle(), random.NextSingle()) * 100, settings.scale[0] + random.NextSingle() * (settings.scale[1] - settings.scale[0]), 0.7f + random.NextSingle() * 0.6f, random.NextSingle() * 360);
    }

    protected override void OnUpdate()
    {
        var velocity = new Vector2(_settings.velocity[0], _settings.velocity[1]);
        foreach (ref var particle in _particles.AsSpan())
        {
            var step = particle.Speed * Time.Delta;
            particle.Position = WrapIntoView(particle.Position + velocity * step);
            particle.Rotation += _settings.spin * step;
        }
    }

    protected override void Draw(DrawList list)
    {
        foreach (var (position, scale, _, angle) in _particles)
        {
            var transform = Matrix3x2.CreateScale(scale * SpriteRenderer.Scale) * Matrix3x2.CreateRotation(angle * (MathF.PI / 180)) * Matrix3x2.CreateTranslation(WrapIntoView(position));
            list.AddSprite(_sprite, transform, Color);
        }
    }

    /// <summary>Wraps a position outside the view around to the opposite side.</summary>
    private static Vector2 WrapIntoView(Vector2 position)
    {
        if (Camera.Main is not { } camera)
            return position;
        var (min, size) = (camera.Min - Vector2.One, camera.Max - camera.Min + new Vector2(2));
        var relativePosition = (position - min) / size;
        return position - new Vector2(MathF.Floor(relativePosition.X), MathF.Floor(relativePosition.Y)) * size;
    }
}

/// <summary>Stretches a sprite over the whole view.</summary>
public sealed class FullScreenSprite(Sprite? sprite) : Visual
{
    protected override void Draw(DrawList list)
    {
        if (Camera.Main is { } camera)
            list.AddStretchedSprite(sprite, new Rect(camera.Min, camera.Max), System.Numerics.Matrix3x2.Identity, Color, ColorEffects);
    }
}

/// <summary>Fills the whole view with a color and fades out.</summary>
public sealed class ScreenFlash : Visual
{
    private float _age;

    public ScreenFlash() => SortLayer = SortLayers.Top;

    /// <summary>Duration in scaled seconds.</summary>
    public float Duration { get; set; } = 0.4f;

    protected override void OnEnable() => _age = 0;

    protected override void OnUpdate() => _age += Time.Delta;

    protected override void Draw(DrawList list)
    {
        if (Camera.Main is { } camera && _age < Duration)
            list.AddRect(new Rect(camera.Min, camera.Max), System.Numerics.Matrix3x2.Identity, Color.Fade(1 - _age / Duration));
    }
}
