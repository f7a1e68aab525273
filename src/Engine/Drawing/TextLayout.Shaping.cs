using System.Numerics;
using System.Text;

namespace Emberwatch.Engine;

/// <summary>From characters to letters.</summary>
public sealed partial class TextLayout
{
    /// <summary>Height of the middle of capitals and digits above the baseline; it is the middle of the line.</summary>
    private const float CapsMiddle = 0.36f;

    private const int DotsLetter = '…';

    internal enum Break : byte { None, Allowed, Forced }

    /// <summary>A letter; widths in type sizes.</summary>
    internal struct Item
    {
        public Letter Letter;
        public int Index;
        public float Width;
        public bool Blank;

        /// <summary>Whether a line may end behind it.</summary>
        public Break After;

        /// <summary>Colour of its tag; white without one.</summary>
        public Color? Color;

        /// <summary>Away from where the pen stands: marks over and under other letters.</summary>
        public Vector2 Shift;

        public float X, Y;
        public bool Hidden;
    }

    private Item[] _items = [];
    private TextLine[] _lines = new TextLine[1];
    private int[] _ends = new int[4];
    private int _count, _lineCount;
    private float _fitted;
    private Vector2 _measured;

    /// <summary>Where the "…" stands in the last line, in type sizes; -1 without one.</summary>
    private float _dotsAt;

    private void Shape()
    {
        if (_shaped)
            return;
        _shaped = true;
        _count = 0;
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
            else if (rune.Value != '\r')
                Append(rune.Value, at, color);
            at += used;
        }
    }

    /// <summary>Length of a colour tag at the start of the text, 0 when there is none.</summary>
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

    /// <summary>Letters that belong together, all from one face: the own one knows only a few words of these scripts.</summary>
    private int AppendRun(int start, Color? color)
    {
        var end = start;
        var face = Fonts.Find(_weight, _text[start]).Face;
        for (; end < _text.Length && ComplexScript.Has(_text[end]); end++)
            if (Fonts.Find(_weight, _text[end]) is { Glyph: > 0 } letter && letter.Face != face)
                face = letter.Face;
        foreach (var shaped in face.Script.Shape(_text.AsSpan(start, end - start)))
        {
            var index = start + shaped.Index;
            var item = new Item { Letter = new Letter(face, shaped.Glyph, shaped.Width), Index = index, Width = shaped.Width, Shift = new Vector2(shaped.X, shaped.Y), Color = color };
            if (_count > 0 && _items[_count - 1].Index != index && !_items[_count - 1].Blank && MayBreakBefore(_text[index]))
                _items[_count - 1].After = Break.Allowed;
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
            item.Letter = Fonts.Find(_weight, letter);
            item.Width = item.Letter.Width;
            item.Blank = letter is ' ' or '\t' or 0x3000;
            if (item.Blank)
                (item.Width, item.After) = (item.Width + _wordSpace, Break.Allowed);
            else if (letter is '-' or '–' or '—' or '/')
                item.After = Break.Allowed;
            if (_count > 0)
                Join(ref _items[_count - 1], item.Letter, letter);
        }
        Add(item);
    }

    private static void Join(ref Item before, Letter letter, int character)
    {
        if (before.Blank || before.Letter.Face is null)
            return;
        if (before.Letter.Face == letter.Face)
            before.Width += letter.Face.Kerning(before.Letter.Glyph, letter.Glyph);
        if (before.After == Break.None && MayBreakBefore(character))
            before.After = Break.Allowed;
    }

    /// <summary>Chinese, Japanese and Thai know no blanks between words: a line ends where it is full, but not before a closing mark.</summary>
    private static bool MayBreakBefore(int letter) =>
        letter is >= 0x2e80 and < 0xa000 or >= 0xf900 and < 0xfb00 or >= 0x20000 or >= 0xe01 and <= 0xe2e or >= 0xe40 and <= 0xe44
        && !"、。，．！？）」』】〉》：；ー々っゃゅょッャュョ".Contains((char)letter);
}
