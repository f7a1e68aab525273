using System.Numerics;

namespace HVT;

/// <summary>A health bar with a number that follows a character.</summary>
public sealed class HealthBar : Visual
{
    private readonly TextLayout _text = new()
    {
        Weight = FontWeight.Black,
        FontSize = 24,
        Wrap = false,
        Color = Color.Parse("#fff8ea"),
        OutlineWidth = 0.12f,
        ShadowOffset = 0.07f,
    };

    private Damageable? _chr;
    private int _shownHp = -1;
    private float _hpRate = 1;

    public HealthBar() => SortLayer = SortLayers.Top;

    public Sprite? FrameSprite { get; set; }

    public Sprite? FillSprite { get; set; }

    /// <summary>Width and height in units.</summary>
    public Vector2 Size { get; set; } = new(1.3f, 0.28f);

    /// <summary>Distance above the character's position, in units.</summary>
    public float OffsetY { get; set; } = 1.55f;

    public bool hideOnFull { get; set; } = true;

    public void RegisterDamabeable(Damageable character)
    {
        UnregisterDamageable();
        _chr = character;
        character.onHpChanged += OnHpChanged;
    }

    public void UnregisterDamageable()
    {
        if (_chr is not null)
            _chr.onHpChanged -= OnHpChanged;
    }

    private void OnHpChanged(Damageable character) => Refresh();

    public void Refresh()
    {
        if (_chr is null)
            return;
        _hpRate = Math.Clamp(_chr.HpRate, 0, 1);
        Object.SetActive(!hideOnFull || _hpRate < 1);
        if (_shownHp == _chr.Hp)
            return;
        _shownHp = _chr.Hp;
        _text.Text = _shownHp.ToString();
    }

    protected override void OnLateUpdate()
    {
        if (_chr.IsAlive())
            Object.Position = _chr.Position;
    }

    protected override void OnDestroy() => UnregisterDamageable();

    protected override void Draw(DrawList list)
    {
        const float Pixel = 1 / Camera.PixelsPerUnit;
        var transform = Matrix3x2.CreateScale(Pixel) * Matrix3x2.CreateTranslation(GetPosition());
        var size = Size / Pixel;
        var rect = new Rect(-size.X / 2, -size.Y / 2, size.X, size.Y);
        list.AddSlicedSprite(FrameSprite, rect, transform, Color, cornerScale: 0.35f);
        var inner = new Rect(rect.X + 3, rect.Y + 3, (rect.Width - 6) * _hpRate, rect.Height - 6);
        if (inner.Width > 1)
            list.AddSlicedSprite(FillSprite, inner, transform, Color, cornerScale: 0.35f);
        var measured = _text.MeasuredSize;
        list.AddText(_text, Matrix3x2.CreateTranslation(-measured.X / 2, rect.Height / 2 - measured.Y * 0.1f) * transform, Color, ColorEffects);
    }

    /// <summary>Uses the interpolated position of the character, so that the bar doesn't jitter.</summary>
    private Vector2 GetPosition() => (_chr.IsAlive() ? _chr.Object.RenderPosition : Object.Position) + new Vector2(0, OffsetY);
}
