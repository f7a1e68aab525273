using System.Globalization;
using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>A number picked anew each time, between two: "2 3" in templates, or one number alone.</summary>
public readonly record struct Between(float Min, float Max)
{
    public float Pick(float share) => Min + (Max - Min) * share;

    public static Between Parse(string text)
    {
        var parts = text.Split(' ', StringSplitOptions.RemoveEmptyEntries);
        return new Between(float.Parse(parts[0], CultureInfo.InvariantCulture), float.Parse(parts[^1], CultureInfo.InvariantCulture));
    }
}

/// <summary>
/// Many small sprites that fly for a moment: sparks, smoke, leaves. All numbers are data of its template; distances in
/// units of the world. A burst comes with each play, a stream while it plays.
/// </summary>
public sealed class Particles : Visual
{
    private struct Speck
    {
        public Vector2 Place, Speed;
        public float Age, Life, Size, Angle, Spin;
    }

    private static uint s_dice = 0x9e3779b9;

    private Speck[] _specks = [];
    private int _count;
    private float _due, _played;

    public Sprite? Sprite { get; set; }

    // ---- how many

    /// <summary>At once with each play.</summary>
    public int Burst { get; set; }

    /// <summary>Each second while it plays.</summary>
    public float Rate { get; set; }

    /// <summary>Seconds until the stream ends by itself; 0: never.</summary>
    public float Duration { get; set; }

    /// <summary>More are not in the air at once.</summary>
    public int Most { get; set; } = 200;

    // ---- how they fly

    /// <summary>Seconds that each lives.</summary>
    public Between Life { get; set; } = new(0.5f, 0.8f);

    public Between Speed { get; set; } = new(1, 2);

    /// <summary>Degrees: 0 flies to the right, 90 up.</summary>
    public float Direction { get; set; } = 90;

    /// <summary>Degrees around the direction; 360 flies everywhere.</summary>
    public float Spread { get; set; } = 360;

    /// <summary>They begin anywhere in a box of this size around the object.</summary>
    public Vector2 Area { get; set; }

    /// <summary>Speed won each second; a negative y falls.</summary>
    public Vector2 Gravity { get; set; }

    /// <summary>Share of the speed that the air takes each second.</summary>
    public float Drag { get; set; }

    /// <summary>Degrees at the beginning.</summary>
    public Between Angle { get; set; }

    /// <summary>Degrees each second.</summary>
    public Between Spin { get; set; }

    /// <summary>Each points where it flies to.</summary>
    public bool Aimed { get; set; }

    // ---- how they look

    /// <summary>Against the drawing's size in the world.</summary>
    public Between Size { get; set; } = new(1, 1);

    /// <summary>Against its own size at the end of its life.</summary>
    public float Grow { get; set; } = 1;

    /// <summary>Colour at the end of its life; at first it is <see cref="Visual.Color"/>.</summary>
    public Color? ColorAfter { get; set; }

    /// <summary>Share of its life in which each appears, and in which it fades.</summary>
    public float FadeIn { get; set; }

    /// <inheritdoc cref="FadeIn"/>
    public float FadeOut { get; set; } = 0.4f;

    // ---- when

    /// <summary>Goes on while the world's time stands still.</summary>
    public bool Unscaled { get; set; }

    /// <summary>Specks in the air move along with the object, instead of staying where they are.</summary>
    public bool Attached { get; set; }

    public bool PlayOnEnable { get; set; } = true;

    /// <summary>The stream runs; specks may be in the air without it.</summary>
    public bool Playing { get; private set; }

    /// <summary>Specks in the air.</summary>
    public int Count => _count;

    /// <summary>Begins anew: the burst comes at once, whatever still flies goes on.</summary>
    public void Play()
    {
        Playing = Rate > 0;
        (_due, _played) = (0, 0);
        Emit(Burst);
    }

    /// <summary>Ends the stream; what is in the air lives its life.</summary>
    public void Stop() => Playing = false;

    public void Clear() => _count = 0;

    /// <summary>So many more now.</summary>
    public void Emit(int count)
    {
        count = Math.Min(count, Most - _count);
        if (_specks.Length < _count + count)
            Array.Resize(ref _specks, Math.Min(Most, Math.Max(_count + count, _specks.Length * 2)));
        var world = Object.World;
        for (; count > 0; count--)
        {
            var (sin, cos) = MathF.SinCos((Direction + Spread * (Dice() - 0.5f)) * (MathF.PI / 180));
            ref var speck = ref _specks[_count++];
            speck = new Speck
            {
                Place = new Vector2(Dice() - 0.5f, Dice() - 0.5f) * Area,
                Speed = new Vector2(cos, sin) * Speed.Pick(Dice()),
                Life = Life.Pick(Dice()),
                Size = Size.Pick(Dice()),
                Angle = Angle.Pick(Dice()),
                Spin = Spin.Pick(Dice()),
            };
            if (Attached)
                continue;
            speck.Place = Vector2.Transform(speck.Place, world);
            speck.Speed = Vector2.TransformNormal(speck.Speed, world);
            speck.Size *= MathF.Sqrt(MathF.Abs(world.GetDeterminant()));
        }
    }

    internal override void Joined()
    {
        base.Joined();
        if (PlayOnEnable)
            Play();
    }

    /// <summary>A pooled effect starts clean at its next use.</summary>
    internal override void Left()
    {
        base.Left();
        Stop();
        Clear();
    }

    protected override void OnLateUpdate()
    {
        var seconds = Unscaled ? Time.RealDelta : Time.Delta;
        if (Playing && seconds > 0)
        {
            _played += seconds;
            _due += Rate * seconds;
            Emit((int)_due);
            _due -= (int)_due;
            Playing = Duration <= 0 || _played < Duration;
        }
        var slower = MathF.Exp(-Drag * seconds);
        for (var i = 0; i < _count; i++)
        {
            ref var speck = ref _specks[i];
            speck.Age += seconds;
            if (speck.Age >= speck.Life)
            {
                speck = _specks[--_count];
                i--;
                continue;
            }
            speck.Speed = speck.Speed * slower + Gravity * seconds;
            speck.Place += speck.Speed * seconds;
            speck.Angle += speck.Spin * seconds;
        }
    }

    protected internal override void Draw(DrawList list)
    {
        for (var i = 0; i < _count; i++)
        {
            ref readonly var speck = ref _specks[i];
            var share = speck.Age / speck.Life;
            var shown = MathF.Min(1, MathF.Min(FadeIn > 0 ? share / FadeIn : 1, FadeOut > 0 ? (1 - share) / FadeOut : 1));
            var size = speck.Size * (1 + (Grow - 1) * share) * SpriteRenderer.Scale;
            var angle = Aimed ? MathF.Atan2(speck.Speed.Y, speck.Speed.X) : speck.Angle * (MathF.PI / 180);
            var (sin, cos) = MathF.SinCos(angle);
            var place = new Matrix3x2(cos * size, sin * size, -sin * size, cos * size, speck.Place.X, speck.Place.Y);
            if (Attached)
                place *= Place;
            var color = ColorAfter is { } after ? Color.Lerp(Color, after, share) : Color;
            list.Sprite(Sprite, place, color.Fade(shown), Look);
        }
    }

    /// <summary>0 to 1. Own dice: sparks must not change what the game rolls.</summary>
    private static float Dice()
    {
        s_dice ^= s_dice << 13;
        s_dice ^= s_dice >> 17;
        s_dice ^= s_dice << 5;
        return (s_dice >> 8) * (1f / (1 << 24));
    }
}
