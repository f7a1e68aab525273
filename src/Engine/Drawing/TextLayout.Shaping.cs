using System.Numerics;
using System.Text;

namespace Emberwatch.Engine;

/// <summary>Converts characters to glyphs.</summary>
public sealed partial class TextLayout
{
    /// <summary>Half the height of capital letters, in em. Lines are centered vertically on their capital letters.</summary>
    private const float HalfCapHeight = 0.36f;

    private const int EllipsisCharacter = '…';

    internal enum LineBreak : byte { None, Allowed, Forced }

    /// <summary>A letter of the text. Widths are in em.</summary>
    internal struct Item
    {
        public Glyph Glyph;

        /// <summary>Index of the character in the text.</summary>
        public int Index;

        public float Width;
        public bool IsSpace;

        /// <summary>A soft hyphen, visible only at the end of a line.</summary>
        public bool IsSoftHyphen;

        /// <summary>Whether a line can end after this letter.</summary>
        public LineBreak BreakAfter;

        /// <summary>Color set by a tag, or null.</summary>
        public Color? Color;

        /// <summary>Offset from the pen position, for marks above and below other letters.</summary>
        public Vector2 Offset;

        public float X, Y;
        public bool IsHidden;

        // Only set if the text contains right-to-left letters.
        public WritingDirection Direction;
        public byte EmbeddingLevel;
        public bool IsBaseRightToLeft;
    }

    private Item[] _items = [];
    private TextLine[] _lines = new TextLine[1];
    private int[] _lineEnds = new int[4];
    private int _itemCount, _lineCount;
    private float _fittedFontSize;
    private Vector2 _measuredSize;

    /// <summary>X position of the "…" in the last line, in em; -1 if the text isn't truncated.</summary>
    private float _ellipsisX;

    /// <summary>Preferred typeface for the Han characters of this text. Null if there are none.</summary>
    private FontFace? _hanFace;

    private bool _hasWordBoundaries, _isBidirectional;

    private void Shape()
    {
        if (_isShaped)
            return;
        _isShaped = true;
        _itemCount = 0;
        _hanFace = null;
        _hasWordBoundaries = _text.Contains(LineBreaks.WordBoundary);
        _isBidirectional = false;
        Color? color = null;
        for (var at = 0; at < _text.Length;)
        {
            if (_isRichText && _text[at] == '<' && ParseColorTag(_text.AsSpan(at), ref color) is var length and > 0)
            {
                at += length;
                continue;
            }
            Rune.DecodeFromUtf16(_text.AsSpan(at), out var rune, out var used);
            if (TextShaper.NeedsShaping(rune.Value))
                used = AppendRun(at, color);
            else if (rune.Value == LineBreaks.WordBoundary)
                AllowLineBreak();
            else if (rune.Value == LineBreaks.SoftHyphen)
                Add(new Item { Glyph = Fonts.FindGlyph(_weight, '-'), Index = at, Color = color, IsSoftHyphen = true, BreakAfter = LineBreak.Allowed });
            else if (rune.Value != '\r')
                Append(rune.Value, at, color);
            at += used;
        }
        if (_isBidirectional)
            ResolveDirections();
    }

    /// <summary>Reads a color tag at the start of the text. Returns its length, or 0 if there is none.</summary>
    private static int ParseColorTag(ReadOnlySpan<char> text, ref Color? color)
    {
        const string Open = "<color=", Close = "</color>";
        if (text.StartsWith(Close, StringComparison.OrdinalIgnoreCase))
        {
            color = null;
            return Close.Length;
        }
        var end = text.IndexOf('>');
        if (end < 0 || !text.StartsWith(Open, StringComparison.OrdinalIgnoreCase) || !Engine.Color.TryParse(text[Open.Length..end].Trim('"'), out var named))
            return 0;
        color = named;
        return end + 1;
    }

    /// <summary>Appends a run of letters that must be shaped together. Returns its length in characters.</summary>
    private int AppendRun(int start, Color? color)
    {
        var end = start;
        while (end < _text.Length && TextShaper.BelongsToRun(_text[start], _text[end]))
            end++;
        _isBidirectional |= TextShaper.IsRightToLeft(_text[start]);
        var face = Fonts.SelectFace(_weight, _text.AsSpan(start, end - start));
        foreach (var shaped in face.Shaper.Shape(_text.AsSpan(start, end - start)))
        {
            var index = start + shaped.Index;
            var item = new Item { Glyph = new Glyph(face, shaped.Id, shaped.Width), Index = index, Width = shaped.Width, Offset = new Vector2(shaped.X, shaped.Y), Color = color };
            if (_itemCount > 0 && _items[_itemCount - 1].Index != index)
                UpdateLineBreak(ref _items[_itemCount - 1], index);
            Add(item);
        }
        return end - start;
    }

    private void Add(in Item item)
    {
        if (_itemCount == _items.Length)
            Array.Resize(ref _items, Math.Max(16, _itemCount * 2));
        _items[_itemCount++] = item;
    }

    private void Append(int letter, int index, Color? color)
    {
        var item = new Item { Index = index, Color = color };
        if (letter == '\n')
            (item.IsSpace, item.BreakAfter) = (true, LineBreak.Forced);
        else
        {
            item.Glyph = Fonts.IsHan(letter) ? GetHanGlyph(letter) : Fonts.FindGlyph(_weight, letter);
            item.Width = item.Glyph.Width;
            item.IsSpace = letter is ' ' or '\t' or 0x3000;
            if (item.IsSpace)
                (item.Width, item.BreakAfter) = (item.Width + _wordSpacing, LineBreak.Allowed);
            if (_itemCount > 0)
                FinishPreviousLetter(ref _items[_itemCount - 1], item);
        }
        Add(item);
    }

    /// <summary>
    /// Finds the glyph of a Han character, if possible in the same typeface as the other Han characters of the text.
    /// </summary>
    private Glyph GetHanGlyph(int letter)
    {
        _hanFace ??= Fonts.SelectFace(_weight, _text, Fonts.IsHan);
        return _hanFace.GetGlyph(letter) is { Id: > 0 } found ? found : Fonts.FindGlyph(_weight, letter);
    }

    /// <summary>
    /// Called when the next letter is known: adds the kerning between the two letters and checks whether a line can break there.
    /// </summary>
    private void FinishPreviousLetter(ref Item previous, in Item item)
    {
        if (!previous.IsSpace && !previous.IsSoftHyphen && previous.Glyph.Face == item.Glyph.Face)
            previous.Width += item.Glyph.Face.GetKerning(previous.Glyph.Id, item.Glyph.Id);
        UpdateLineBreak(ref previous, item.Index);
    }

    private void UpdateLineBreak(ref Item previous, int index)
    {
        if (previous.BreakAfter == LineBreak.None && LineBreaks.CanBreakBetween(_text[previous.Index], _text[index], _hasWordBoundaries))
            previous.BreakAfter = LineBreak.Allowed;
    }

    private void AllowLineBreak()
    {
        if (_itemCount > 0 && _items[_itemCount - 1].BreakAfter == LineBreak.None)
            _items[_itemCount - 1].BreakAfter = LineBreak.Allowed;
    }
}
