using System.Numerics;

namespace Emberwatch.Engine;

public enum TextAlign { Left, Center, Right }

public enum TextAnchor { Top, Middle, Bottom }

/// <summary>One line of a text. Places are seen from the lower left corner of the box.</summary>
/// <param name="Start">Index in the text of its first character.</param>
/// <param name="End">Index behind its last one.</param>
/// <param name="Baseline">The letters stand on it.</param>
public readonly record struct TextLine(int Start, int End, float Left, float Baseline, float Width);

/// <summary>
/// A text laid out in a box: set what differs and ask for lines, size or carets; nothing is worked out twice.
/// The box's origin is its lower left corner. A box without height or width takes the text's own.
/// </summary>
public sealed partial class TextLayout
{
    private string _text = "";
    private FontWeight _weight;
    private float _size = 28, _minSize, _lineHeight = 1.15f, _wordSpace;
    private bool _wrap = true, _balance, _ellipsis, _rich = true;
    private TextAlign _align;
    private TextAnchor _anchor;
    private Vector2 _box;
    private bool _shaped, _placed;

    /// <summary>May hold colour tags: &lt;color=#ff0000&gt;…&lt;/color&gt;.</summary>
    public string Text { get => _text; set => Change(ref _text, value ?? "", reshape: true); }

    public FontWeight Weight { get => _weight; set => Change(ref _weight, value, reshape: true); }

    /// <summary>Off, tags are text, as in what players write.</summary>
    public bool Rich { get => _rich; set => Change(ref _rich, value, reshape: true); }

    public float Size { get => _size; set => Change(ref _size, value); }

    /// <summary>Where the text has no room, its size shrinks down to this. 0 keeps it.</summary>
    public float MinSize { get => _minSize; set => Change(ref _minSize, value); }

    /// <summary>Width and height of the box. Lines wrap at the width; 0 means no limit.</summary>
    public Vector2 Box { get => _box; set => Change(ref _box, value); }

    public bool Wrap { get => _wrap; set => Change(ref _wrap, value); }

    /// <summary>Lines of like length, instead of a last one with a single word.</summary>
    public bool Balance { get => _balance; set => Change(ref _balance, value); }

    /// <summary>What has no room gives way to "…", instead of running over the edge.</summary>
    public bool Ellipsis { get => _ellipsis; set => Change(ref _ellipsis, value); }

    public TextAlign Align { get => _align; set => Change(ref _align, value); }

    public TextAnchor Anchor { get => _anchor; set => Change(ref _anchor, value); }

    /// <summary>From line to line, in type sizes.</summary>
    public float LineHeight { get => _lineHeight; set => Change(ref _lineHeight, value); }

    /// <summary>Added to each blank, in type sizes: outlined words need it.</summary>
    public float WordSpace { get => _wordSpace; set => Change(ref _wordSpace, value, reshape: true); }

    // ---- looks: free to change at any time

    public Color Color { get; set; } = Color.White;

    /// <summary>Thickness of the outline around the letters, in type sizes; it lies behind them.</summary>
    public float Outline { get; set; }

    public Color OutlineColor { get; set; } = Color.Ink;

    /// <summary>How far below themselves the letters throw a shadow in the outline's colour, in type sizes. It shows where the outline is thinner.</summary>
    public float Lip { get; set; }

    // ---- results

    /// <summary>Width of the longest line and height of all, whatever the box.</summary>
    public Vector2 Measured { get { Place(); return _measured; } }

    /// <summary>The size the letters have after shrinking.</summary>
    public float FittedSize { get { Place(); return _fitted; } }

    public ReadOnlySpan<TextLine> Lines { get { Place(); return _lines.AsSpan(0, _lineCount); } }

    /// <summary>The thin place before a character (an index in <see cref="Text"/>), as high as a line.</summary>
    public Rect CaretAt(int index)
    {
        Place();
        var line = 0;
        while (line + 1 < _lineCount && _lines[line + 1].Start <= index)
            line++;
        var at = _lines[line];
        return new Rect(EdgeBefore(index, at), at.Baseline - (_lineHeight / 2 - CapsMiddle) * _fitted, 0, _lineHeight * _fitted);
    }

    /// <summary>The index whose caret is nearest to a point of the box.</summary>
    public int IndexAt(Vector2 point)
    {
        Place();
        var line = 0;
        while (line + 1 < _lineCount && point.Y < _lines[line].Baseline - (_lineHeight / 2 - CapsMiddle) * _fitted)
            line++;
        var at = _lines[line];
        var nearest = at.End;
        for (var i = 0; i < _count; i++)
            if (_items[i].Index >= at.Start && _items[i].Index < at.End && Distance(_items[i].Index) < Distance(nearest))
                nearest = _items[i].Index;
        return nearest;

        float Distance(int index) => MathF.Abs(EdgeBefore(index, at) - point.X);
    }

    /// <summary>Where the letter before that index ends.</summary>
    private float EdgeBefore(int index, in TextLine line)
    {
        var x = line.Left + (BeginsRight ? line.Width : 0);
        for (var i = 0; i < _count && _items[i].Index < Math.Min(index, line.End); i++)
            if (_items[i].Index >= line.Start && _items[i].Width > 0)
                x = _items[i].X + (_items[i].Depth == 1 ? 0 : _items[i].Width * _fitted);
        return x;
    }

    // ---- for who draws it

    internal void Prepare() => Place();

    /// <summary>Grows when letters get new places.</summary>
    internal int Version { get; private set; }

    internal TextPicture? Picture { get; set; }

    internal ReadOnlySpan<Item> Placed => _items.AsSpan(0, _count);

    /// <summary>The "…" behind a text that was cut.</summary>
    internal (Letter Letter, Vector2 At)? Dots =>
        _dotsAt < 0 ? null : (Fonts.Find(_weight, DotsLetter), new Vector2(_lines[_lineCount - 1].Left + _dotsAt * _fitted, _lines[_lineCount - 1].Baseline));

    private void Change<T>(ref T field, T value, bool reshape = false)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        _placed = false;
        _shaped &= !reshape;
    }
}
