namespace Emberwatch.Engine;

/// <summary>
/// Bidirectional text: Arabic and Hebrew are written from right to left, but numbers and Latin words in them from left to
/// right. Lines are broken in logical order; then the letters of each line are put into visual order.
/// </summary>
public sealed partial class TextLayout
{
    /// <summary>Writing direction of a letter. Spaces and punctuation take the direction of their neighbors.</summary>
    internal enum Way : byte { Neighbours, Left, Right, Number }

    private const string Brackets = "()[]{}<>«»‹›";

    private int[] _seen = [];

    /// <summary>Whether the text starts with a right-to-left word.</summary>
    public bool BeginsRight { get { Place(); return _readsBothWays && _items[0].BeginsRight; } }

    /// <summary>Sets the embedding level of each letter: 0 left-to-right, 1 right-to-left, 2 left-to-right within that.</summary>
    private void FindWays()
    {
        for (int from = 0, to = 0; from < _count; from = to)
        {
            do
                to++;
            while (to < _count && _items[to - 1].After != Break.Forced);
            FindWays(_items.AsSpan(from, to - from));
        }
    }

    private void FindWays(Span<Item> items)
    {
        var ground = Way.Left;
        foreach (ref var item in items)
            item.Way = WayOf(_text[item.Index]);
        foreach (ref var item in items)
            if (item.Way is Way.Left or Way.Right)
            {
                ground = item.Way;
                break;
            }
        JoinNumbers(items, ground);
        for (int from = 0, to; from < items.Length; from = to + 1)
        {
            to = from;
            while (to < items.Length && items[to].Way == Way.Neighbours)
                to++;
            var before = from == 0 ? ground : Side(items[from - 1].Way);
            var after = to == items.Length ? ground : Side(items[to].Way);
            foreach (ref var item in items[from..to])
                item.Way = before == after ? before : ground;
        }
        foreach (ref var item in items)
        {
            item.BeginsRight = ground == Way.Right;
            item.Depth = (byte)(item.Way == Way.Right ? 1 : item.Way == Way.Number || item.BeginsRight ? 2 : 0);
            if (item.Depth == 1 && Brackets.IndexOf(_text[item.Index]) is >= 0 and var bracket)
                item.Letter = Fonts.Find(_weight, Brackets[bracket ^ 1]); // mirror brackets in right-to-left text
        }

        static Way Side(Way way) => way == Way.Number ? Way.Right : way;
    }

    /// <summary>Treats "1,250" and "30%" as a single number. After a Latin word, a number is part of the Latin text.</summary>
    private void JoinNumbers(Span<Item> items, Way ground)
    {
        for (var i = 0; i < items.Length; i++)
        {
            if (items[i].Way != Way.Neighbours)
                continue;
            var (before, after) = (i > 0 && items[i - 1].Way == Way.Number, i + 1 < items.Length && items[i + 1].Way == Way.Number);
            if (before && after && ",.:/+-\u00a0".Contains(_text[items[i].Index]) || (before || after) && "%$€£¥₩#°".Contains(_text[items[i].Index]))
                items[i].Way = Way.Number;
        }
        var word = ground;
        foreach (ref var item in items)
            if (item.Way is Way.Left or Way.Right)
                word = item.Way;
            else if (item.Way == Way.Number && word == Way.Left)
                item.Way = Way.Left;
    }

    /// <summary>Reorders the letters of a line from logical to visual order.</summary>
    private void TurnLine(int from, int end, float dots)
    {
        var last = end;
        while (last > from && (_items[last - 1].Blank || _items[last - 1].Hidden))
            last--;
        var count = last - from;
        if (_seen.Length < count)
            _seen = new int[_items.Length];
        for (var i = 0; i < count; i++)
            _seen[i] = from + i;
        Turn(2);
        Turn(1);
        var right = end > from && _items[from].BeginsRight;
        var x = right ? dots : 0;
        foreach (var i in _seen.AsSpan(0, count))
        {
            _items[i].X = x;
            x += _items[i].Hidden ? 0 : _items[i].Soft ? _items[i].Letter.Width : _items[i].Width;
        }
        // In right-to-left text, trailing spaces extend beyond the left end of the line.
        var edge = 0f;
        for (var i = last; right && i < end; i++)
            _items[i].X = edge -= _items[i].Width;

        void Turn(int depth)
        {
            for (int i = 0, to; i < count; i = to + 1)
            {
                to = i;
                while (to < count && _items[from + to].Depth >= depth)
                    to++;
                Array.Reverse(_seen, i, to - i);
            }
        }
    }

    private static Way WayOf(char letter) =>
        char.IsDigit(letter) ? Way.Number
        : ComplexScript.FromRight(letter) ? Way.Right
        : char.IsLetter(letter) ? Way.Left
        : Way.Neighbours;
}
