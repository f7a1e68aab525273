using System.Numerics;
using System.Text;

namespace Emberwatch.Engine;

/// <summary>Converts characters to glyphs.</summary>
public sealed partial class TextLayout
{
    /// <summary>Height of the middle of capital letters above the baseline, in em. Lines are centered on it.</summary>
    private const float CapsMiddle = 0.36f;

    private const int DotsLetter = '…';

    internal enum Break : byte { None, Allowed, Forced }

    /// <summary>A letter of the text. Widths are in em.</summary>
    internal struct Item
    {
        public Letter Letter;
        public int Index;
        public float Width;
        public bool Blank;

        /// <summary>A soft hyphen, visible only at the end of a line.</summary>
        public bool Soft;

        /// <summary>Whether a line can end after this letter.</summary>
        public Break After;

        /// <summary>Color set by a tag, or null.</summary>
        public Color? Color;

        /// <summary>Offset from the pen position, for marks above and below other letters.</summary>
        public Vector2 Shift;

        public float X, Y;
        public bool Hidden;

        // Only set if the text contains right-to-left letters.
        public Way Way;
        public byte Depth;
        public bool BeginsRight;
    }

    private Item[] _items = [];
    private TextLine[] _lines = new TextLine[1];
    private int[] _ends = new int[4];
    private int _count, _lineCount;
    private float _fitted;
    private Vector2 _measured;

    /// <summary>Position of the "…" in the last line, in em; -1 without one.</summary>
    private float _dotsAt;

    /// <summary>Typeface of the Han characters in this text, null before the first one.</summary>
    private Face? _han;

    private bool _wordsMarked, _readsBothWays;

    private void Shape()
    {
        if (_shaped)
            return;
        _shaped = true;
        _count = 0;
        _han = null;
        _wordsMarked = _text.Contains(LineEnds.WordEnd);
        _readsBothWays = false;
        Color? color = null;
        for (var at = 0; at < _text.Length;)
        {
            if (_rich && _text[at] == '<' && Tag(_text.AsSpan(at), ref color) is var length and > 0)
            {
                at += length;
                continue;
            }
            Rune.DecodeFromUtf16(_text.AsSpan(at), out var rune, out var used);
            if (ComplexScript.Has(rune.Value))
                used = AppendRun(at, color);
            else if (rune.Value == LineEnds.WordEnd)
                EndWord();
            else if (rune.Value == LineEnds.SoftHyphen)
                Add(new Item { Letter = Fonts.Find(_weight, '-'), Index = at, Color = color, Soft = true, After = Break.Allowed });
            else if (rune.Value != '\r')
                Append(rune.Value, at, color);
            at += used;
        }
        if (_readsBothWays)
            FindWays();
    }

    /// <summary>Length of a color tag at the start of the text, or 0 if there is none.</summary>
    private static int Tag(ReadOnlySpan<char> text, ref Color? color)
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

    /// <summary>Appends a run of letters that must be shaped together.</summary>
    private int AppendRun(int start, Color? color)
    {
        var end = start;
        while (end < _text.Length && ComplexScript.Joins(_text[start], _text[end]))
            end++;
        _readsBothWays |= ComplexScript.FromRight(_text[start]);
        var face = Fonts.For(_weight, _text.AsSpan(start, end - start));
        foreach (var shaped in face.Script.Shape(_text.AsSpan(start, end - start)))
        {
            var index = start + shaped.Index;
            var item = new Item { Letter = new Letter(face, shaped.Glyph, shaped.Width), Index = index, Width = shaped.Width, Shift = new Vector2(shaped.X, shaped.Y), Color = color };
            if (_count > 0 && _items[_count - 1].Index != index)
                Part(ref _items[_count - 1], index);
            Add(item);
        }
        return end - start;
    }

    private void Add(in Item item)
    {
        if (_count == _items.Length)
            Array.Resize(ref _items, Math.Max(16, _count * 2));
        _items[_count++] = item;
    }

    private void Append(int letter, int index, Color? color)
    {
        var item = new Item { Index = index, Color = color };
        if (letter == '\n')
            (item.Blank, item.After) = (true, Break.Forced);
        else
        {
            item.Letter = Fonts.IsHan(letter) ? Han(letter) : Fonts.Find(_weight, letter);
            item.Width = item.Letter.Width;
            item.Blank = letter is ' ' or '\t' or 0x3000;
            if (item.Blank)
                (item.Width, item.After) = (item.Width + _wordSpace, Break.Allowed);
            if (_count > 0)
                Join(ref _items[_count - 1], item);
        }
        Add(item);
    }

    /// <summary>Uses the same typeface for all Han characters of the text, except for those it doesn't contain.</summary>
    private Letter Han(int letter)
    {
        _han ??= Fonts.For(_weight, _text, Fonts.IsHan);
        return _han.Letter(letter) is { Glyph: > 0 } found ? found : Fonts.Find(_weight, letter);
    }

    private void Join(ref Item before, in Item item)
    {
        if (!before.Blank && !before.Soft && before.Letter.Face == item.Letter.Face)
            before.Width += item.Letter.Face.Kerning(before.Letter.Glyph, item.Letter.Glyph);
        Part(ref before, item.Index);
    }

    private void Part(ref Item before, int index)
    {
        if (before.After == Break.None && LineEnds.Between(_text[before.Index], _text[index], _wordsMarked))
            before.After = Break.Allowed;
    }

    private void EndWord()
    {
        if (_count > 0 && _items[_count - 1].After == Break.None)
            _items[_count - 1].After = Break.Allowed;
    }
}
