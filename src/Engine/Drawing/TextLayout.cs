using System.Numerics;

namespace Emberwatch.Engine;

public enum TextAlign { Left, Center, Right }

public enum VerticalAlign { Top, Middle, Bottom }

/// <summary>One line of a text. Positions are relative to the lower left corner of the text box.</summary>
/// <param name="End">Index after the line's last character.</param>
public readonly record struct TextLine(int Start, int End, float Left, float Baseline, float Width);

/// <summary>
/// Lays out text in a text box. Change the settings, then read the lines, the size or caret positions; they are recalculated
/// only if needed. The origin is the lower left corner of the box. A box without width or height adapts to the text.
/// </summary>
public sealed partial class TextLayout
{
    private string _text = "";
    private FontWeight _weight;
    private float _fontSize = 28, _minFontSize, _lineHeight = 1.15f, _wordSpacing;
    private bool _wrapsLines = true, _balancesLines, _hasEllipsis, _isRichText = true;
    private TextAlign _align;
    private VerticalAlign _verticalAlign;
    private Vector2 _boxSize;
    private bool _isShaped, _isLaidOut;

    /// <summary>Can contain color tags: &lt;color=#ff0000&gt;…&lt;/color&gt;.</summary>
    public string Text { get => _text; set => Change(ref _text, value ?? "", reshape: true); }

    public FontWeight Weight { get => _weight; set => Change(ref _weight, value, reshape: true); }

    /// <summary>Whether color tags are applied. Turn this off for text written by players.</summary>
    public bool IsRichText { get => _isRichText; set => Change(ref _isRichText, value, reshape: true); }

    public float FontSize { get => _fontSize; set => Change(ref _fontSize, value); }

    /// <summary>If the text doesn't fit, the font size is reduced down to this minimum. 0: the size is fixed.</summary>
    public float MinFontSize { get => _minFontSize; set => Change(ref _minFontSize, value); }

    /// <summary>Size of the text box. Lines wrap at its width. 0: no limit.</summary>
    public Vector2 BoxSize { get => _boxSize; set => Change(ref _boxSize, value); }

    public bool Wrap { get => _wrapsLines; set => Change(ref _wrapsLines, value); }

    /// <summary>Makes all lines about equally long, so that the last line doesn't consist of a single word.</summary>
    public bool BalanceLines { get => _balancesLines; set => Change(ref _balancesLines, value); }

    /// <summary>Truncates text that doesn't fit into the text box and adds "…".</summary>
    public bool Ellipsis { get => _hasEllipsis; set => Change(ref _hasEllipsis, value); }

    public TextAlign Align { get => _align; set => Change(ref _align, value); }

    public VerticalAlign VerticalAlign { get => _verticalAlign; set => Change(ref _verticalAlign, value); }

    /// <summary>Distance between two baselines, in em.</summary>
    public float LineHeight { get => _lineHeight; set => Change(ref _lineHeight, value); }

    /// <summary>Additional width of each space, in em. Keeps the words of outlined text apart.</summary>
    public float WordSpacing { get => _wordSpacing; set => Change(ref _wordSpacing, value, reshape: true); }

    // Colors, outline and shadow only affect drawing: changing them doesn't invalidate the layout.

    public Color Color { get; set; } = Color.White;

    /// <summary>Width of the outline around the letters, in em.</summary>
    public float OutlineWidth { get; set; }

    public Color OutlineColor { get; set; } = Color.Ink;

    /// <summary>How far a solid shadow in the outline's color extends below the letters, in em.</summary>
    public float ShadowOffset { get; set; }

    /// <summary>Width of the longest line and height of all lines, regardless of <see cref="BoxSize"/>.</summary>
    public Vector2 MeasuredSize { get { UpdateLayout(); return _measuredSize; } }

    /// <summary>Font size after shrinking the text to fit.</summary>
    public float FittedFontSize { get { UpdateLayout(); return _fittedFontSize; } }

    public ReadOnlySpan<TextLine> Lines { get { UpdateLayout(); return _lines.AsSpan(0, _lineCount); } }

    /// <summary>Rectangle of the caret before a character: zero width, height of a line.</summary>
    public Rect GetCaretRect(int index)
    {
        UpdateLayout();
        var line = 0;
        while (line + 1 < _lineCount && _lines[line + 1].Start <= index)
            line++;
        var textLine = _lines[line];
        return new Rect(GetCaretX(index, textLine), textLine.Baseline - (_lineHeight / 2 - HalfCapHeight) * _fittedFontSize, 0, _lineHeight * _fittedFontSize);
    }

    /// <summary>Returns the character index whose caret is nearest to a point.</summary>
    public int GetIndexAt(Vector2 point)
    {
        UpdateLayout();
        var line = 0;
        while (line + 1 < _lineCount && point.Y < _lines[line].Baseline - (_lineHeight / 2 - HalfCapHeight) * _fittedFontSize)
            line++;
        var textLine = _lines[line];
        var nearest = textLine.End;
        for (var i = 0; i < _itemCount; i++)
            if (_items[i].Index >= textLine.Start && _items[i].Index < textLine.End && Distance(_items[i].Index) < Distance(nearest))
                nearest = _items[i].Index;
        return nearest;

        float Distance(int index) => MathF.Abs(GetCaretX(index, textLine) - point.X);
    }

    /// <summary>X position of the caret before a character.</summary>
    private float GetCaretX(int index, in TextLine line)
    {
        var x = line.Left + (IsRightToLeft ? line.Width : 0);
        for (var i = 0; i < _itemCount && _items[i].Index < Math.Min(index, line.End); i++)
            if (_items[i].Index >= line.Start && _items[i].Width > 0)
                x = _items[i].X + (_items[i].EmbeddingLevel == 1 ? 0 : _items[i].Width * _fittedFontSize);
        return x;
    }

    internal void EnsureLayout() => UpdateLayout();

    /// <summary>Incremented when the layout is recalculated, which invalidates <see cref="CachedImage"/>.</summary>
    internal int Version { get; private set; }

    internal TextImage? CachedImage { get; set; }

    internal ReadOnlySpan<Item> Items => _items.AsSpan(0, _itemCount);

    /// <summary>The "…" at the end of truncated text and its position; null if the text isn't truncated.</summary>
    internal (Glyph Glyph, Vector2 Position)? EllipsisGlyph =>
        _ellipsisX < 0 ? null : (Fonts.FindGlyph(_weight, EllipsisCharacter), new Vector2(_lines[_lineCount - 1].Left + _ellipsisX * _fittedFontSize, _lines[_lineCount - 1].Baseline));

    private void Change<T>(ref T field, T value, bool reshape = false)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        _isLaidOut = false;
        _isShaped &= !reshape;
    }
}
