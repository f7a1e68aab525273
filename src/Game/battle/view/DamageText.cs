using System.Numerics;

namespace HVT;

/// <summary>A damage number that pops up, rises and fades out. Returns to its pool by itself.</summary>
public sealed class DamageText : Visual
{
    private const float Pop = 0.1f;
    private const float Rise = 0.7f; // units
    private const float Fade = 0.25f;

    /// <summary>If more numbers are visible, new ones are smaller and disappear sooner, to keep the fighters visible.</summary>
    private const float Crowd = 5;

    public static int Shown { get; private set; }

    private readonly char[] _figures = new char[12];
    private int _length;
    private float _age;
    private float _room; // scales size and duration; less than 1 if many numbers are visible

    public DamageText() => SortLayer = Sorting.Top;

    /// <summary>Duration in scaled seconds.</summary>
    public float Life { get; set; } = 0.65f;

    /// <summary>Line height in units.</summary>
    public float Height { get; set; } = 0.5f;

    /// <summary>Up to 1. Smaller for weak hits, but the number stays readable.</summary>
    public float Scale { get; set; } = 1;

    /// <summary>Movement in units while the number rises: away from the hero, so that it doesn't cover him.</summary>
    public Vector2 Drift { get; set; }

    /// <summary>Rounds to a whole number.</summary>
    public void Setup(float damage) =>
        ((long)Math.Round((double)damage, MidpointRounding.AwayFromZero)).TryFormat(_figures, out _length, provider: System.Globalization.CultureInfo.InvariantCulture);

    protected override void OnEnable()
    {
        Shown++;
        (_age, Scale, Drift, _room) = (0, 1, Vector2.Zero, Math.Clamp(Crowd / Shown, 0.5f, 1));
    }

    protected override void OnDisable() => Shown--;

    protected override void OnUpdate()
    {
        _age += Time.Delta;
        if (_age > Life * _room)
            ResourceManager.Destroy(Object);
    }

    protected override void Draw(DrawList list)
    {
        var pop = Math.Min(1, _age / Pop);
        var size = Height / 80 * (1 + Scale) / 2 * (0.35f + 0.65f * _room) * (1 + 0.5f * _room * (1 - pop * pop));
        var left = 1 - _age / (Life * _room);
        var way = new Vector2(0, Rise) * (1 - left * left) + Drift * (1 - 0.6f * left * left);
        var place = Matrix3x2.CreateScale(size) * Matrix3x2.CreateTranslation(way) * Place;
        var strength = Math.Min(1, left * Life * _room / Fade);
        SpriteFont.Digits.Draw(list, _figures.AsSpan(0, _length), place, Color.Fade(strength), Look);
    }
}
