using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Breaks the text into lines and positions them in the box.</summary>
public sealed partial class TextLayout
{
    private void Place()
    {
        if (_placed)
            return;
        Shape();
        _placed = true;
        Version++;
        _fitted = Fit();
        var width = _wrap && _box.X > 0 ? _box.X / _fitted : float.PositiveInfinity;
        var widest = BreakLines(width, out _);
        if (_balance && _lineCount > 1)
            BreakLines(Balanced(width, widest), out _);
        widest = Arrange(_ellipsis ? Shorten() : _count);
        _measured = new Vector2(widest, _lineCount * _lineHeight) * _fitted;
        var box = new Vector2(_box.X > 0 ? _box.X : _measured.X, _box.Y > 0 ? _box.Y : _measured.Y);
        var top = _anchor switch
        {
            TextAnchor.Top => box.Y,
            TextAnchor.Middle => (box.Y + _measured.Y) / 2,
            _ => _measured.Y,
        };
        for (var line = 0; line < _lineCount; line++)
        {
            ref var at = ref _lines[line];
            var left = (box.X - at.Width * _fitted) * (_align == TextAlign.Left ? 0 : _align == TextAlign.Center ? 0.5f : 1);
            var baseline = top - ((line + 0.5f) * _lineHeight + CapsMiddle) * _fitted;
            for (var i = line == 0 ? 0 : _ends[line - 1]; i < _ends[line]; i++)
                (_items[i].X, _items[i].Y) = (left + (_items[i].X + _items[i].Shift.X) * _fitted, baseline + _items[i].Shift.Y * _fitted);
            at = at with { Left = left, Baseline = baseline, Width = at.Width * _fitted };
        }
    }

    /// <summary>Finds the largest allowed font size at which the text fits without splitting a word.</summary>
    private float Fit()
    {
        if (_minSize <= 0 || _minSize >= _size || Fits(_size))
            return _size;
        var (low, high) = (_minSize, _size);
        while (high - low > 0.5f)
        {
            var middle = (low + high) / 2;
            if (Fits(middle))
                low = middle;
            else
                high = middle;
        }
        return low;
    }

    private bool Fits(float size)
    {
        var width = _box.X > 0 ? _box.X / size : float.PositiveInfinity;
        var widest = BreakLines(_wrap ? width : float.PositiveInfinity, out var cut);
        return !cut && widest <= width + 1e-3f && (_box.Y <= 0 || _lineCount * _lineHeight * size <= _box.Y + 1e-3f);
    }

    private float Balanced(float width, float widest)
    {
        var lines = _lineCount;
        var (low, high) = (widest / lines, MathF.Min(width, widest));
        for (var i = 0; i < 8; i++)
        {
            var middle = (low + high) / 2;
            BreakLines(middle, out var cut);
            if (_lineCount <= lines && !cut)
                high = middle;
            else
                low = middle;
        }
        return high;
    }

    /// <summary>Breaks the text into lines and returns the width of the widest one. Cut: a word was longer than a line.</summary>
    private float BreakLines(float width, out bool cut)
    {
        cut = false;
        _lineCount = 0;
        var (start, good, widest) = (0, -1, 0f);
        var (x, ink, goodInk) = (0f, 0f, 0f); // ink: width without trailing spaces
        for (var i = 0; i < _count; i++)
        {
            ref var item = ref _items[i];
            if (!item.Blank && i > start && x + item.Width > width + 1e-3f)
            {
                cut |= good < 0;
                var end = good < 0 ? i : good;
                End(end);
                widest = MathF.Max(widest, good < 0 ? ink : goodInk);
                (start, good, x, ink) = (end, -1, 0, 0);
                i = end - 1;
                continue;
            }
            x += item.Width;
            if (!item.Blank)
                ink = x;
            if (item.Soft)
            {
                if (x + item.Letter.Width <= width + 1e-3f)
                    (good, goodInk) = (i + 1, x + item.Letter.Width);
            }
            else if (item.After == Break.Allowed)
                (good, goodInk) = (i + 1, ink);
            else if (item.After == Break.Forced)
            {
                End(i + 1);
                widest = MathF.Max(widest, ink);
                (start, good, x, ink) = (i + 1, -1, 0, 0);
            }
        }
        End(_count);
        return MathF.Max(widest, ink);
    }

    private void End(int item)
    {
        if (_lineCount == _ends.Length)
            Array.Resize(ref _ends, _lineCount * 2);
        _ends[_lineCount++] = item;
    }

    /// <summary>Removes lines that don't fit. Returns the index of the first letter to hide, or the number of letters.</summary>
    private int Shorten()
    {
        var most = _box.Y > 0 ? Math.Max(1, (int)(_box.Y / (_lineHeight * _fitted) + 0.01f)) : int.MaxValue;
        var width = _box.X > 0 ? _box.X / _fitted : float.PositiveInfinity;
        var last = Math.Min(most, _lineCount) - 1;
        var start = last == 0 ? 0 : _ends[last - 1];
        var x = 0f;
        for (var i = start; i < _ends[last]; i++)
            x += _items[i].Blank && i == _ends[last] - 1 ? 0 : _items[i].Width;
        if (_lineCount <= most && x <= width + 1e-3f)
            return _count;
        _lineCount = last + 1;
        var dots = Fonts.Find(_weight, DotsLetter);
        var keep = _ends[last];
        while (keep > start && (x + dots.Width > width || _items[keep - 1].Blank))
            x -= _items[--keep].Width;
        return keep;
    }

    /// <summary>Calculates the position of each letter in its line and the width of each line, in em.</summary>
    private float Arrange(int hidden)
    {
        if (_lines.Length < _lineCount)
            _lines = new TextLine[_ends.Length];
        var widest = 0f;
        var from = 0;
        _dotsAt = -1;
        for (var line = 0; line < _lineCount; line++)
        {
            var (x, ink) = (0f, 0f);
            for (var i = from; i < _ends[line]; i++)
            {
                _items[i].X = x;
                _items[i].Hidden = i >= hidden || _items[i].Soft && i != _ends[line] - 1;
                if (_items[i].Hidden)
                    continue;
                x += _items[i].Soft ? _items[i].Letter.Width : _items[i].Width;
                if (!_items[i].Blank)
                    ink = x;
            }
            var dots = hidden < _count && line == _lineCount - 1 ? Fonts.Find(_weight, DotsLetter).Width : 0;
            if (dots > 0)
                (_dotsAt, ink) = (x, x + dots);
            if (_readsBothWays)
            {
                TurnLine(from, _ends[line], dots);
                if (dots > 0 && _items[from].BeginsRight)
                    _dotsAt = 0;
            }
            var start = from < _count ? _items[from].Index : _text.Length;
            var end = _ends[line] < _count ? _items[_ends[line]].Index : _text.Length;
            if (_ends[line] > from && _items[_ends[line] - 1].After == Break.Forced)
                end = _items[_ends[line] - 1].Index;
            _lines[line] = new TextLine(start, end, 0, 0, ink);
            widest = MathF.Max(widest, ink);
            from = _ends[line];
        }
        for (; from < _count; from++)
            _items[from].Hidden = true; // letters of lines that didn't fit
        return widest;
    }
}
