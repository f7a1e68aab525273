using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Displays a text. A rectangle without a set size adapts to the text. Otherwise the text wraps, and shrinks if it doesn't
/// fit (see <see cref="MinFontScale"/>), because translations can be longer.
/// </summary>
public sealed class Text : Graphic, IMeasurable
{
    private const float OverflowMargin = 120;

    private readonly TextLayout _layout = new() { Align = TextAlign.Center, VerticalAlign = VerticalAlign.Middle };
    private float _minFontScale = 0.6f;

    public Text() => Touchable = false;

    /// <summary>Can contain color tags: &lt;color=#ff0000&gt;…&lt;/color&gt;.</summary>
    [TemplateName("text")]
    public string Value { get => _layout.Text; set { if (_layout.Text != value) { _layout.Text = value; MarkLayoutDirty(); } } }

    public float FontSize { get => _layout.FontSize; set { _layout.FontSize = value; MarkLayoutDirty(); } }

    /// <summary>Text that doesn't fit is shrunk, but not below this fraction of its font size. 1: never shrunk.</summary>
    public float MinFontScale { get => _minFontScale; set { _minFontScale = value; MarkLayoutDirty(); } }

    public FontWeight Weight { get => _layout.Weight; set { _layout.Weight = value; MarkLayoutDirty(); } }

    public TextAlign Align { get => _layout.Align; set => _layout.Align = value; }

    public VerticalAlign VerticalAlign { get => _layout.VerticalAlign; set => _layout.VerticalAlign = value; }

    public bool Wrap { get => _layout.Wrap; set { _layout.Wrap = value; MarkLayoutDirty(); } }

    /// <inheritdoc cref="TextLayout.BalanceLines"/>
    public bool BalanceLines { get => _layout.BalanceLines; set { _layout.BalanceLines = value; MarkLayoutDirty(); } }

    /// <inheritdoc cref="TextLayout.Ellipsis"/>
    public bool Ellipsis { get => _layout.Ellipsis; set => _layout.Ellipsis = value; }

    /// <inheritdoc cref="TextLayout.IsRichText"/>
    public bool IsRichText { get => _layout.IsRichText; set { _layout.IsRichText = value; MarkLayoutDirty(); } }

    /// <inheritdoc cref="TextLayout.LineHeight"/>
    public float LineHeight { get => _layout.LineHeight; set { _layout.LineHeight = value; MarkLayoutDirty(); } }

    /// <inheritdoc cref="TextLayout.WordSpacing"/>
    public float WordSpacing { get => _layout.WordSpacing; set { _layout.WordSpacing = value; MarkLayoutDirty(); } }

    /// <inheritdoc cref="TextLayout.OutlineWidth"/>
    public float OutlineWidth { get => _layout.OutlineWidth; set => _layout.OutlineWidth = value; }

    /// <inheritdoc cref="TextLayout.ShadowOffset"/>
    public float ShadowOffset { get => _layout.ShadowOffset; set => _layout.ShadowOffset = value; }

    /// <summary>The text layout for the current size of the rectangle.</summary>
    public TextLayout CurrentLayout
    {
        get
        {
            _layout.BoxSize = Rect.Size;
            _layout.MinFontSize = _minFontScale < 1 ? _layout.FontSize * _minFontScale : 0;
            return _layout;
        }
    }

    Vector2 IMeasurable.Measure(float width)
    {
        _layout.MinFontSize = 0;
        _layout.BoxSize = new Vector2(float.IsFinite(width) ? MathF.Max(1, width) : 0, 0);
        var size = _layout.MeasuredSize;
        return new Vector2(MathF.Ceiling(size.X), MathF.Ceiling(size.Y));
    }

    protected internal override void Draw(DrawList list, in Matrix3x2 transform)
    {
        // Don't shape and render text that is off screen. Leave a margin, because text can extend beyond its rectangle.
        if (_layout.Text.Length == 0 || Rect.Local is var rect && !list.IsVisible(Vector2.Transform(rect.Center, transform), rect.Size.Length() / 2 + OverflowMargin))
            return;
        list.AddText(CurrentLayout, Matrix3x2.CreateTranslation(rect.Min) * transform, Color, ColorEffects);
    }
}
