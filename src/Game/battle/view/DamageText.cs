using System.Numerics;

namespace HVT;

/// <summary>A damage number that pops up, rises and fades out. Returns to its pool by itself.</summary>
public sealed class DamageText : Visual
{
    private const float PopDuration = 0.1f;
    private const float RiseHeight = 0.7f; // units
    private const float FadeTime = 0.25f;

    /// <summary>Above this number of visible texts, new ones are smaller and disappear sooner, to keep the fighters visible.</summary>
    private const float MaxFullSizeTexts = 5;

    public static int VisibleCount { get; private set; }

    private readonly char[] _digits = new char[12];
    private int _digitCount;
    private float _age;
    private float _crowdScale; // scales size and duration; less than 1 if many numbers are visible

    public DamageText() => SortLayer = SortLayers.Top;

    /// <summary>Duration in scaled seconds.</summary>
    public float Duration { get; set; } = 0.65f;

    /// <summary>Line height in units.</summary>
    public float Height { get; set; } = 0.5f;

    /// <summary>0.6 to 1: weak hits get smaller numbers.</summary>
    public float Scale { get; set; } = 1;

    /// <summary>Movement in units while the number rises: away from the hero, so that it doesn't cover him.</summary>
    public Vector2 DriftOffset { get; set; }

    /// <summary>Sets the number, rounded to an integer.</summary>
    public void Setup(float damage) =>
        ((long)Math.Round((double)damage, MidpointRounding.AwayFromZero)).TryFormat(_digits, out _digitCount);

    protected override void OnEnable()
    {
        VisibleCount++;
        (_age, Scale, DriftOffset, _crowdScale) = (0, 1, Vector2.Zero, Math.Clamp(MaxFullSizeTexts / VisibleCount, 0.5f, 1));
    }

    protected override void OnDisable() => VisibleCount--;

    protected override void OnUpdate()
    {
        if (Time.Delta > 0)
            _age += Math.Max(Time.Delta, Time.RealDelta); // in slow motion, the numbers would cover the falling boss otherwise
        if (_age > Duration * _crowdScale)
            ResourceManager.Destroy(Object);
    }

    protected override void Draw(DrawList list)
    {
        var pop = Math.Min(1, _age / PopDuration);
        var size = Height / 80 * (1 + Scale) / 2 * (0.35f + 0.65f * _crowdScale) * (1 + 0.5f * _crowdScale * (1 - pop * pop));
        var remainingFraction = 1 - _age / (Duration * _crowdScale);
        var offset = new Vector2(0, RiseHeight) * (1 - remainingFraction * remainingFraction) + DriftOffset * (1 - 0.6f * remainingFraction * remainingFraction);
        var transform = Matrix3x2.CreateScale(size) * Matrix3x2.CreateTranslation(offset) * WorldMatrix;
        var alpha = Math.Min(1, remainingFraction * Duration * _crowdScale / FadeTime);
        SpriteFont.Digits.Draw(list, _digits.AsSpan(0, _digitCount), transform, Color.Fade(alpha), ColorEffects);
    }
}
