using System.Globalization;
using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>A range for random values: "2 3" in templates, or a single number.</summary>
public readonly record struct RandomRange(float Min, float Max)
{
    public float Lerp(float fraction) => Min + (Max - Min) * fraction;

    public static RandomRange Parse(string text)
    {
        var parts = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        return new RandomRange(float.Parse(parts[0], CultureInfo.InvariantCulture), float.Parse(parts[^1], CultureInfo.InvariantCulture));
    }
}

/// <summary>
/// A particle system for sparks, smoke or leaves, configured in a template. Distances are in world units. Emits a burst
/// when it starts to play, then a steady number of particles per second.
/// </summary>
public sealed class Particles : Visual
{
    private struct Particle
    {
        public Vector2 Position, Speed;
        public float Age, Lifetime, Size, Angle, Spin;
    }

    private static uint s_randomState = 0x9e3779b9;

    private Particle[] _particles = [];
    private int _count;
    private float _emissionRemainder, _playedSeconds;

    public Sprite? Sprite { get; set; }

    /// <summary>Number of particles emitted at once at the start.</summary>
    public int BurstCount { get; set; }

    /// <summary>Number of particles emitted per second.</summary>
    public float Rate { get; set; }

    /// <summary>Seconds until the emission stops. 0: never.</summary>
    public float Duration { get; set; }

    /// <summary>Max. number of particles at the same time.</summary>
    public int MaxCount { get; set; } = 200;

    /// <summary>Lifetime of each particle in seconds.</summary>
    public RandomRange Lifetime { get; set; } = new(0.5f, 0.8f);

    public RandomRange Speed { get; set; } = new(1, 2);

    /// <summary>Initial direction of movement in degrees: 0 is right, 90 is up.</summary>
    public float Direction { get; set; } = 90;

    /// <summary>Range of directions in degrees, centered on <see cref="Direction"/>. 360: all directions.</summary>
    public float Spread { get; set; } = 360;

    /// <summary>Width and height of the area in which particles spawn, centered on the object.</summary>
    public Vector2 Area { get; set; }

    /// <summary>Acceleration in units per second squared. Particles fall if y is negative.</summary>
    public Vector2 Gravity { get; set; }

    /// <summary>Air resistance. With higher values, particles slow down sooner.</summary>
    public float Drag { get; set; }

    /// <summary>Initial rotation in degrees.</summary>
    public RandomRange Angle { get; set; }

    /// <summary>Rotation speed in degrees per second.</summary>
    public RandomRange Spin { get; set; }

    /// <summary>Whether particles are rotated to their current direction of movement.</summary>
    public bool AlignToVelocity { get; set; }

    /// <summary>Scale of each particle. 1 is the natural size of the sprite.</summary>
    public RandomRange Size { get; set; } = new(1, 1);

    /// <summary>Size at the end of a particle's lifetime, relative to its initial size.</summary>
    public float EndScale { get; set; } = 1;

    /// <summary>Color at the end of a particle's lifetime. The initial color is <see cref="Visual.Color"/>.</summary>
    public Color? EndColor { get; set; }

    /// <summary>Duration of the fade-in, as a fraction of a particle's lifetime.</summary>
    public float FadeIn { get; set; }

    /// <summary>Duration of the fade-out, as a fraction of a particle's lifetime.</summary>
    public float FadeOut { get; set; } = 0.4f;

    /// <summary>Ignores <see cref="Time.Scale"/>: continues while the game is paused.</summary>
    public bool IgnoreTimeScale { get; set; }

    /// <summary>Whether emitted particles move with the object.</summary>
    public bool MovesWithObject { get; set; }

    public bool PlayOnEnable { get; set; } = true;

    /// <summary>Whether particles are being emitted. Some may still be visible after the emission has stopped.</summary>
    public bool IsPlaying { get; private set; }

    public int Count => _count;

    /// <summary>Starts or restarts the emission. Particles that are already flying continue.</summary>
    public void Play()
    {
        IsPlaying = Rate > 0;
        (_emissionRemainder, _playedSeconds) = (0, 0);
        Emit(BurstCount);
    }

    /// <summary>Stops the emission. Particles that are already flying continue.</summary>
    public void Stop() => IsPlaying = false;

    public void Clear() => _count = 0;

    public void Emit(int count)
    {
        count = Math.Min(count, MaxCount - _count);
        if (_particles.Length < _count + count)
            Array.Resize(ref _particles, Math.Min(MaxCount, Math.Max(_count + count, _particles.Length * 2)));
        var world = Object.WorldMatrix;
        for (; count > 0; count--)
        {
            var (sin, cos) = MathF.SinCos((Direction + Spread * (NextRandom() - 0.5f)) * (MathF.PI / 180));
            ref var particle = ref _particles[_count++];
            particle = new Particle
            {
                Position = new Vector2(NextRandom() - 0.5f, NextRandom() - 0.5f) * Area,
                Speed = new Vector2(cos, sin) * Speed.Lerp(NextRandom()),
                Lifetime = Lifetime.Lerp(NextRandom()),
                Size = Size.Lerp(NextRandom()),
                Angle = Angle.Lerp(NextRandom()),
                Spin = Spin.Lerp(NextRandom()),
            };
            if (MovesWithObject)
                continue;
            particle.Position = Vector2.Transform(particle.Position, world);
            particle.Speed = Vector2.TransformNormal(particle.Speed, world);
            particle.Size *= MathF.Sqrt(MathF.Abs(world.GetDeterminant()));
        }
    }

    internal override void OnEnableInternal()
    {
        base.OnEnableInternal();
        if (PlayOnEnable)
            Play();
    }

    /// <summary>Removes all particles, because a pooled effect must be empty when it is reused.</summary>
    internal override void OnDisableInternal()
    {
        base.OnDisableInternal();
        Stop();
        Clear();
    }

    protected override void OnLateUpdate()
    {
        var seconds = IgnoreTimeScale ? Time.RealDelta : Time.Delta;
        if (IsPlaying && seconds > 0)
        {
            _playedSeconds += seconds;
            _emissionRemainder += Rate * seconds;
            Emit((int)_emissionRemainder);
            _emissionRemainder -= (int)_emissionRemainder;
            IsPlaying = Duration <= 0 || _playedSeconds < Duration;
        }
        var dragFactor = MathF.Exp(-Drag * seconds);
        for (var i = 0; i < _count; i++)
        {
            ref var particle = ref _particles[i];
            particle.Age += seconds;
            if (particle.Age >= particle.Lifetime)
            {
                particle = _particles[--_count];
                i--;
                continue;
            }
            particle.Speed = particle.Speed * dragFactor + Gravity * seconds;
            particle.Position += particle.Speed * seconds;
            particle.Angle += particle.Spin * seconds;
        }
    }

    protected internal override void Draw(DrawList list)
    {
        for (var i = 0; i < _count; i++)
        {
            ref readonly var particle = ref _particles[i];
            var progress = particle.Age / particle.Lifetime;
            var opacity = MathF.Min(1, MathF.Min(FadeIn > 0 ? progress / FadeIn : 1, FadeOut > 0 ? (1 - progress) / FadeOut : 1));
            var size = particle.Size * (1 + (EndScale - 1) * progress) * SpriteRenderer.Scale;
            var angle = AlignToVelocity ? MathF.Atan2(particle.Speed.Y, particle.Speed.X) : particle.Angle * (MathF.PI / 180);
            var (sin, cos) = MathF.SinCos(angle);
            var transform = new Matrix3x2(cos * size, sin * size, -sin * size, cos * size, particle.Position.X, particle.Position.Y);
            if (MovesWithObject)
                transform *= WorldMatrix;
            var color = EndColor is { } endColor ? Color.Lerp(Color, endColor, progress) : Color;
            list.AddSprite(Sprite, transform, color.Fade(opacity), ColorEffects);
        }
    }

    /// <summary>Random number from 0 to 1. Has its own generator, because effects must not influence battles.</summary>
    private static float NextRandom()
    {
        s_randomState ^= s_randomState << 13;
        s_randomState ^= s_randomState >> 17;
        s_randomState ^= s_randomState << 5;
        return (s_randomState >> 8) * (1f / (1 << 24));
    }
}
