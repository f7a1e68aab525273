using System.Numerics;

namespace HVT;

/// <summary>A number that pops out of whoever was hit, rises and fades. Goes back to its pool by itself.</summary>
public sealed class DamageText : Visual
{
    private const float Pop = 0.1f;
    private const float Rise = 0.7f; // units
    private const float Fade = 0.25f;

    /// <summary>With more than this many at once the weak ones grow faint, or nobody would see the fighters.</summary>
    private const float Crowd = 24;

    private static int s_shown;

    private readonly char[] _figures = new char[12];
    private int _length;
    private float _age;

    public DamageText() => SortLayer = Sorting.Top;

    /// <summary>Scaled seconds that it can be seen.</summary>
    public float Life { get; set; } = 0.65f;

    /// <summary>Height of a line in units of the world.</summary>
    public float Height { get; set; } = 0.5f;

    /// <summary>Against <see cref="Height"/>; weak hits show smaller numbers.</summary>
    public float Scale { get; set; } = 1;

    /// <summary>Whole numbers, halves away from zero.</summary>
    public void Setup(float damage) =>
        ((long)Math.Round((double)damage, MidpointRounding.AwayFromZero)).TryFormat(_figures, out _length, provider: System.Globalization.CultureInfo.InvariantCulture);

    protected override void OnEnable()
    {
        (_age, Scale) = (0, 1);
        s_shown++;
    }

    protected override void OnDisable() => s_shown--;

    protected override void OnUpdate()
    {
        _age += Time.Delta;
        if (_age > Life)
            ResourceManager.Destroy(Object);
    }

    protected override void Draw(DrawList list)
    {
        var pop = Math.Min(1, _age / Pop);
        var size = Height / 80 * Scale * (1.5f - 0.5f * pop * pop);
        var share = _age / Life;
        var up = Rise * (1 - (1 - share) * (1 - share));
        var place = Matrix3x2.CreateScale(size) * Matrix3x2.CreateTranslation(0, up) * Place;
        var strength = Math.Min(1, (Life - _age) / Fade) * (Scale < 1 ? Math.Clamp(Crowd / s_shown, 0.3f, 1) : 1);
        SpriteFont.Digits.Draw(list, _figures.AsSpan(0, _length), place, Color.Fade(strength), Look);
    }
}
