namespace Emberwatch.Engine;

/// <summary>
/// Bidirectional text: Arabic and Hebrew are written from right to left, but numbers and Latin words within them from left
/// to right. Lines are broken in logical order; then the letters of each line are put into visual order.
/// </summary>
public sealed partial class TextLayout
{
    /// <summary>Writing direction of a letter. Spaces and punctuation take the direction of their neighbors.</summary>
    internal enum WritingDirection : byte { Neutral, LeftToRight, RightToLeft, Number }

    private const string Brackets = "()[]{}<>«»‹›";

    private int[] _visualOrder = [];

    /// <summary>Whether the text starts with a right-to-left word.</summary>
    public bool IsRightToLeft { get { UpdateLayout(); return _isBidirectional && _items[0].IsBaseRightToLeft; } }

    /// <summary>Sets the embedding level of each letter: 0 left-to-right, 1 right-to-left, 2 left-to-right inside level 1.</summary>
    private void ResolveDirections()
    {
        for (int from = 0, to = 0; from < _itemCount; from = to)
        {
            do
                to++;
            while (to < _itemCount && _items[to - 1].BreakAfter != LineBreak.Forced);
            ResolveDirections(_items.AsSpan(from, to - from));
        }
    }

    private void ResolveDirections(Span<Item> items)
    {
        var baseDirection = WritingDirection.LeftToRight;
        foreach (ref var item in items)
            item.Direction = GetDirection(_text[item.Index]);
        foreach (ref var item in items)
            if (item.Direction is WritingDirection.LeftToRight or WritingDirection.RightToLeft)
            {
                baseDirection = item.Direction;
                break;
            }
        JoinNumbers(items, baseDirection);
        for (int from = 0, to; from < items.Length; from = to + 1)
        {
            to = from;
            while (to < items.Length && items[to].Direction == WritingDirection.Neutral)
                to++;
            var before = from == 0 ? baseDirection : ToStrongDirection(items[from - 1].Direction);
            var after = to == items.Length ? baseDirection : ToStrongDirection(items[to].Direction);
            foreach (ref var item in items[from..to])
                item.Direction = before == after ? before : baseDirection;
        }
        foreach (ref var item in items)
        {
            item.IsBaseRightToLeft = baseDirection == WritingDirection.RightToLeft;
            item.EmbeddingLevel = (byte)(item.Direction == WritingDirection.RightToLeft ? 1 : item.Direction == WritingDirection.Number || item.IsBaseRightToLeft ? 2 : 0);
            if (item.EmbeddingLevel == 1 && Brackets.IndexOf(_text[item.Index]) is >= 0 and var bracket)
                item.Glyph = Fonts.FindGlyph(_weight, Brackets[bracket ^ 1]); // mirror brackets in right-to-left text
        }

        // For adjacent spaces and punctuation, numbers count as right-to-left text (rule N1 of the Unicode bidirectional algorithm).
        static WritingDirection ToStrongDirection(WritingDirection direction) => direction == WritingDirection.Number ? WritingDirection.RightToLeft : direction;
    }

    /// <summary>
    /// Treats separators and signs as part of a number, so that "1,250" and "30%" keep their order. After a Latin word, a number
    /// is part of the Latin text.
    /// </summary>
    private void JoinNumbers(Span<Item> items, WritingDirection baseDirection)
    {
        for (var i = 0; i < items.Length; i++)
        {
            if (items[i].Direction != WritingDirection.Neutral)
                continue;
            var (before, after) = (i > 0 && items[i - 1].Direction == WritingDirection.Number, i + 1 < items.Length && items[i + 1].Direction == WritingDirection.Number);
            if (before && after && ",.:/+-\u00a0".Contains(_text[items[i].Index]) || (before || after) && "%$€£¥₩#°".Contains(_text[items[i].Index]))
                items[i].Direction = WritingDirection.Number;
        }
        var word = baseDirection;
        foreach (ref var item in items)
            if (item.Direction is WritingDirection.LeftToRight or WritingDirection.RightToLeft)
                word = item.Direction;
            else if (item.Direction == WritingDirection.Number && word == WritingDirection.LeftToRight)
                item.Direction = WritingDirection.LeftToRight;
    }

    /// <summary>Reorders the letters of a line from logical to visual order.</summary>
    private void ReorderLine(int from, int end, float ellipsisWidth)
    {
        var last = end;
        while (last > from && (_items[last - 1].IsSpace || _items[last - 1].IsHidden))
            last--;
        var count = last - from;
        if (_visualOrder.Length < count)
            _visualOrder = new int[_items.Length];
        for (var i = 0; i < count; i++)
            _visualOrder[i] = from + i;
        ReverseRuns(2);
        ReverseRuns(1);
        var right = end > from && _items[from].IsBaseRightToLeft;
        var x = right ? ellipsisWidth : 0;
        foreach (var i in _visualOrder.AsSpan(0, count))
        {
            _items[i].X = x;
            x += _items[i].IsHidden ? 0 : _items[i].IsSoftHyphen ? _items[i].Glyph.Width : _items[i].Width;
        }
        // In right-to-left text, trailing spaces are at the left end. Place them outside the line, so that they don't shift the text.
        var edge = 0f;
        for (var i = last; right && i < end; i++)
            _items[i].X = edge -= _items[i].Width;

        void ReverseRuns(int level)
        {
            for (int i = 0, to; i < count; i = to + 1)
            {
                to = i;
                while (to < count && _items[from + to].EmbeddingLevel >= level)
                    to++;
                Array.Reverse(_visualOrder, i, to - i);
            }
        }
    }

    private static WritingDirection GetDirection(char letter) =>
        char.IsDigit(letter) ? WritingDirection.Number
        : TextShaper.IsRightToLeft(letter) ? WritingDirection.RightToLeft
        : char.IsLetter(letter) ? WritingDirection.LeftToRight
        : WritingDirection.Neutral;
}
