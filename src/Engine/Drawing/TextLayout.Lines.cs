using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Breaks the text into lines and positions them in the text box.</summary>
public sealed partial class TextLayout
{
    private void UpdateLayout()
    {
        if (_isLaidOut)
            return;
        Shape();
        _isLaidOut = true;
        Version++;
        _fittedFontSize = FindFittingFontSize();
        var width = _wrapsLines && _boxSize.X > 0 ? _boxSize.X / _fittedFontSize : float.PositiveInfinity;
        var widest = BreakLines(width, out _);
        if (_balancesLines && _lineCount > 1)
            BreakLines(FindBalancedWidth(width, widest), out _);
        widest = PositionLetters(_hasEllipsis ? Truncate() : _itemCount);
        _measuredSize = new Vector2(widest, _lineCount * _lineHeight) * _fittedFontSize;
        var box = new Vector2(_boxSize.X > 0 ? _boxSize.X : _measuredSize.X, _boxSize.Y > 0 ? _boxSize.Y : _measuredSize.Y);
        var top = _verticalAlign switch
        {
            VerticalAlign.Top => box.Y,
            VerticalAlign.Middle => (box.Y + _measuredSize.Y) / 2,
            _ => _measuredSize.Y,
        };
        for (var line = 0; line < _lineCount; line++)
        {
            ref var textLine = ref _lines[line];
            var left = (box.X - textLine.Width * _fittedFontSize) * (_align == TextAlign.Left ? 0 : _align == TextAlign.Center ? 0.5f : 1);
            var baseline = top - ((line + 0.5f) * _lineHeight + HalfCapHeight) * _fittedFontSize;
            for (var i = line == 0 ? 0 : _lineEnds[line - 1]; i < _lineEnds[line]; i++)
                (_items[i].X, _items[i].Y) = (left + (_items[i].X + _items[i].Offset.X) * _fittedFontSize, baseline + _items[i].Offset.Y * _fittedFontSize);
            textLine = textLine with { Left = left, Baseline = baseline, Width = textLine.Width * _fittedFontSize };
        }
    }

    /// <summary>Finds the largest allowed font size at which the text fits without splitting a word.</summary>
    private float FindFittingFontSize()
    {
        if (_minFontSize <= 0 || _minFontSize >= _fontSize || Fits(_fontSize))
            return _fontSize;
        var (low, high) = (_minFontSize, _fontSize);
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
        var width = _boxSize.X > 0 ? _boxSize.X / size : float.PositiveInfinity;
        var widest = BreakLines(_wrapsLines ? width : float.PositiveInfinity, out var hasSplitWord);
        return !hasSplitWord && widest <= width + 1e-3f && (_boxSize.Y <= 0 || _lineCount * _lineHeight * size <= _boxSize.Y + 1e-3f);
    }

    /// <summary>Finds the smallest width at which the text has the same number of lines.</summary>
    private float FindBalancedWidth(float width, float widest)
    {
        var lineCount = _lineCount;
        var (low, high) = (widest / lineCount, MathF.Min(width, widest));
        for (var i = 0; i < 8; i++)
        {
            var middle = (low + high) / 2;
            BreakLines(middle, out var hasSplitWord);
            if (_lineCount <= lineCount && !hasSplitWord)
                high = middle;
            else
                low = middle;
        }
        return high;
    }

    /// <summary>Breaks the text into lines and returns the width of the widest one.</summary>
    /// <param name="hasSplitWord">Whether a word was too long for a line and had to be split.</param>
    private float BreakLines(float width, out bool hasSplitWord)
    {
        hasSplitWord = false;
        _lineCount = 0;
        var (start, lastBreak, widest) = (0, -1, 0f);
        var (x, visibleWidth, widthAtBreak) = (0f, 0f, 0f); // x includes trailing spaces, visibleWidth and widthAtBreak don't
        for (var i = 0; i < _itemCount; i++)
        {
            ref var item = ref _items[i];
            if (!item.IsSpace && i > start && x + item.Width > width + 1e-3f)
            {
                hasSplitWord |= lastBreak < 0;
                var end = lastBreak < 0 ? i : lastBreak;
                End(end);
                widest = MathF.Max(widest, lastBreak < 0 ? visibleWidth : widthAtBreak);
                (start, lastBreak, x, visibleWidth) = (end, -1, 0, 0);
                i = end - 1;
                continue;
            }
            x += item.Width;
            if (!item.IsSpace)
                visibleWidth = x;
            if (item.IsSoftHyphen)
            {
                if (x + item.Glyph.Width <= width + 1e-3f)
                    (lastBreak, widthAtBreak) = (i + 1, x + item.Glyph.Width);
            }
            else if (item.BreakAfter == LineBreak.Allowed)
                (lastBreak, widthAtBreak) = (i + 1, visibleWidth);
            else if (item.BreakAfter == LineBreak.Forced)
            {
                End(i + 1);
                widest = MathF.Max(widest, visibleWidth);
                (start, lastBreak, x, visibleWidth) = (i + 1, -1, 0, 0);
            }
        }
        End(_itemCount);
        return MathF.Max(widest, visibleWidth);
    }

    private void End(int item)
    {
        if (_lineCount == _lineEnds.Length)
            Array.Resize(ref _lineEnds, _lineCount * 2);
        _lineEnds[_lineCount++] = item;
    }

    /// <summary>
    /// Removes lines that don't fit. Returns the index of the first letter to hide, or the number of letters if all fit.
    /// </summary>
    private int Truncate()
    {
        var maxLines = _boxSize.Y > 0 ? Math.Max(1, (int)(_boxSize.Y / (_lineHeight * _fittedFontSize) + 0.01f)) : int.MaxValue;
        var width = _boxSize.X > 0 ? _boxSize.X / _fittedFontSize : float.PositiveInfinity;
        var last = Math.Min(maxLines, _lineCount) - 1;
        var start = last == 0 ? 0 : _lineEnds[last - 1];
        var x = 0f;
        for (var i = start; i < _lineEnds[last]; i++)
            x += _items[i].IsSpace && i == _lineEnds[last] - 1 ? 0 : _items[i].Width;
        if (_lineCount <= maxLines && x <= width + 1e-3f)
            return _itemCount;
        _lineCount = last + 1;
        var ellipsis = Fonts.FindGlyph(_weight, EllipsisCharacter);
        var visibleEnd = _lineEnds[last];
        while (visibleEnd > start && (x + ellipsis.Width > width || _items[visibleEnd - 1].IsSpace))
            x -= _items[--visibleEnd].Width;
        return visibleEnd;
    }

    /// <summary>Calculates the position of each letter in its line, in em. Returns the width of the widest line.</summary>
    /// <param name="hidden">Index of the first letter to hide.</param>
    private float PositionLetters(int hidden)
    {
        if (_lines.Length < _lineCount)
            _lines = new TextLine[_lineEnds.Length];
        var widest = 0f;
        var from = 0;
        _ellipsisX = -1;
        for (var line = 0; line < _lineCount; line++)
        {
            var (x, visibleWidth) = (0f, 0f);
            for (var i = from; i < _lineEnds[line]; i++)
            {
                _items[i].X = x;
                _items[i].IsHidden = i >= hidden || _items[i].IsSoftHyphen && i != _lineEnds[line] - 1;
                if (_items[i].IsHidden)
                    continue;
                x += _items[i].IsSoftHyphen ? _items[i].Glyph.Width : _items[i].Width;
                if (!_items[i].IsSpace)
                    visibleWidth = x;
            }
            var ellipsisWidth = hidden < _itemCount && line == _lineCount - 1 ? Fonts.FindGlyph(_weight, EllipsisCharacter).Width : 0;
            if (ellipsisWidth > 0)
                (_ellipsisX, visibleWidth) = (x, x + ellipsisWidth);
            if (_isBidirectional)
            {
                ReorderLine(from, _lineEnds[line], ellipsisWidth);
                if (ellipsisWidth > 0 && _items[from].IsBaseRightToLeft)
                    _ellipsisX = 0;
            }
            var start = from < _itemCount ? _items[from].Index : _text.Length;
            var end = _lineEnds[line] < _itemCount ? _items[_lineEnds[line]].Index : _text.Length;
            if (_lineEnds[line] > from && _items[_lineEnds[line] - 1].BreakAfter == LineBreak.Forced)
                end = _items[_lineEnds[line] - 1].Index;
            _lines[line] = new TextLine(start, end, 0, 0, visibleWidth);
            widest = MathF.Max(widest, visibleWidth);
            from = _lineEnds[line];
        }
        for (; from < _itemCount; from++)
            _items[from].IsHidden = true; // hide the letters of lines that didn't fit
        return widest;
    }
}
