using System.Numerics;

namespace HVT;

/// <summary>A number that pops out of whoever was hit, rises and fades. Goes back to its pool by itself.</summary>
public sealed class DamageText : Visual
{
    private const float Pop = 0.1f;
    private const float Rise = 0.7f; // units
    private const float Fade = 0.25f;

    /// <summary>With more than this many at once the next ones are smaller and go sooner, or nobody would see the fighters.</summary>
    private const float Crowd = 5;

    /// <summary>How many can be seen now.</summary>
    public static int Shown { get; private set; }

    private readonly char[] _figures = new char[12];
    private int _length;
    private float _age;
    private float _room; // 1 while few are shown

    public DamageText() => SortLayer = Sorting.Top;

    /// <summary>Scaled seconds that it can be seen.</summary>
    public float Life { get; set; } = 0.65f;

    /// <summary>Height of a line in units of the world.</summary>
    public float Height { get; set; } = 0.5f;

    /// <summary>How much the hit is worth, up to 1. Weak ones show smaller numbers, yet none too small to read.</summary>
    public float Scale { get; set; } = 1;

    /// <summary>Where it drifts while it rises, in units: away from the hero, so that he stays in sight.</summary>
    public Vector2 Drift { get; set; }

    /// <summary>Whole numbers, halves away from zero.</summary>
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
