/*
 * Lays out children along a main axis (horizontal, or vertical if Vertical is set) and a cross
 * axis. Measure and Arrange both go through MeasureLines, which refills the shared lists _items
 * and _lines: Add assigns the children to lines, DistributeSpace grows or shrinks them if the main
 * length is finite, and the cross size of the lines follows from that. Arrange then places the
 * children from these lists, so they must still hold the result of its own MeasureLines call.
 */
using System.Numerics;
using System.Runtime.InteropServices;

namespace Emberwatch.Engine;

/// <summary>
/// A row or column with the rules of CSS flexbox: children keep their length, grow into free space, shrink if there isn't
/// enough space, or wrap. Unlike in CSS, children are centered by default.
/// </summary>
public class Flex : LayoutGroup
{
    private readonly List<Item> _items = [];
    private readonly List<Line> _lines = [];
    private bool _isVertical, _wrapsLines;
    private Align _align = Align.Center;

    public bool Vertical { get => _isVertical; set => Set(ref _isVertical, value); }

    public bool Wrap { get => _wrapsLines; set => Set(ref _wrapsLines, value); }

    public Align Align { get => _align; set => Set(ref _align, value); }

    internal override Vector2 Measure(float width)
    {
        // The height is unlimited here. For a column that is the main axis, so nothing grows,
        // shrinks or wraps; a row with a finite width can do all three. The result has the main
        // axis first and is swapped back for columns.
        var size = MeasureLines(new Vector2(width - TotalPadding.X, float.PositiveInfinity));
        return (_isVertical ? new Vector2(size.Y, size.X) : size) + TotalPadding;
    }

    internal override void Arrange(Vector2 size)
    {
        var available = size - TotalPadding;
        var usedSize = MeasureLines(available);
        var (availableMain, availableCross) = _isVertical ? (available.Y, available.X) : (available.X, available.Y);
        // Offset of the whole block of lines. A single line starts at 0, because it gets the full
        // cross size below and aligns its children within that.
        var cross = _lines.Count == 1 || _align is Align.Start or Align.Stretch ? 0 : _align == Align.End ? availableCross - usedSize.Y : (availableCross - usedSize.Y) / 2;
        foreach (var line in _lines)
        {
            var lineCrossSize = _lines.Count == 1 ? availableCross : line.CrossSize;
            // Only space that DistributeSpace could not hand out is left for the spacing. It is
            // negative if the children overflow.
            var (main, between) = GetSpacing(availableMain - line.MainSize, line.Count);
            foreach (ref var item in GetItems(line))
            {
                var align = item.Rect.AlignSelf == Align.Auto ? _align : item.Rect.AlignSelf;
                var crossSize = item.CrossSize;
                // A fixed size on the cross axis wins over stretching; such a child is placed at
                // the start of the line.
                if (align == Align.Stretch && !(_isVertical ? item.Rect.HasFixedWidth : item.Rect.HasFixedHeight))
                    crossSize = MathF.Max(0, lineCrossSize - item.CrossMargin);
                var free = lineCrossSize - crossSize - item.CrossMargin;
                var crossOffset = cross + (align switch { Align.Start or Align.Stretch => 0, Align.End => free, _ => free / 2 });
                var margin = item.Rect.Margin;
                if (_isVertical)
                    item.Rect.PlaceInGroup(MathF.Round(Padding.Left + margin.Left + crossOffset), MathF.Round(Padding.Top + margin.Top + main), crossSize, item.MainSize);
                else
                    item.Rect.PlaceInGroup(MathF.Round(Padding.Left + margin.Left + main), MathF.Round(Padding.Top + margin.Top + crossOffset), item.MainSize, crossSize);
                // Has to add up the same parts as line.MainSize in Add (size, margin and gap), or
                // the spacing computed from the remainder would not fit.
                main += item.MainSize + item.MainMargin + Gap + between;
            }
            cross += line.CrossSize + LineGap;
        }
    }

    /// <summary>
    /// Calculates the sizes of all children. Returns the total size along the main axis (X) and the cross axis (Y).
    /// </summary>
    private Vector2 MeasureLines(Vector2 available)
    {
        var (availableMain, availableCross) = _isVertical ? (available.Y, available.X) : (available.X, available.Y);
        _items.Clear();
        _lines.Clear();
        for (var i = 0; i < Object.Children.Count; i++)
            if (IsInLayout(Object.Children[i], out var rect))
                Add(rect, availableMain, availableCross);
        var total = Vector2.Zero;
        // Iterates by reference, because Line is a struct and the sizes must be written back into
        // the list.
        foreach (ref var line in CollectionsMarshal.AsSpan(_lines))
        {
            if (float.IsFinite(availableMain))
                DistributeSpace(ref line, availableMain);
            foreach (ref var item in GetItems(line))
            {
                // The height of a row's child can depend on its width, so it is queried after
                // DistributeSpace has settled the width. For columns, Add has already set the
                // cross size.
                if (!_isVertical)
                    item.CrossSize = item.Rect.GetPreferredHeight(item.MainSize);
                line.CrossSize = MathF.Max(line.CrossSize, item.CrossSize + item.CrossMargin);
            }
            total = new Vector2(MathF.Max(total.X, line.MainSize), total.Y + line.CrossSize);
        }
        // Without any lines the count would be -1, so it is limited to 0.
        total.Y += Math.Max(0, _lines.Count - 1) * LineGap;
        return total;
    }

    /// <summary>
    /// Determines the unflexed size of a child and appends it to the last line or to a new one.
    /// </summary>
    private void Add(UiRect rect, float availableMain, float availableCross)
    {
        var margin = new Vector2(rect.Margin.Left + rect.Margin.Right, rect.Margin.Top + rect.Margin.Bottom);
        var item = new Item { Rect = rect, MainMargin = _isVertical ? margin.Y : margin.X, CrossMargin = _isVertical ? margin.X : margin.Y };
        float preferredSize;
        if (_isVertical)
        {
            // A stretched child of a column gets its final width now, because its preferred height
            // is calculated from that width.
            var stretch = (rect.AlignSelf == Align.Auto ? _align : rect.AlignSelf) == Align.Stretch && !rect.HasFixedWidth && float.IsFinite(availableCross);
            item.CrossSize = stretch ? MathF.Max(0, availableCross - item.CrossMargin) : rect.GetPreferredWidth(availableCross - item.CrossMargin);
            preferredSize = rect.GetPreferredHeight(item.CrossSize);
        }
        else
            preferredSize = rect.GetPreferredWidth(float.PositiveInfinity);
        // NaN as the basis means that the preferred size is the starting length.
        item.MainSize = float.IsNaN(rect.Basis) ? preferredSize : rect.Basis;
        var length = item.MainSize + item.MainMargin;
        // The first child opens a line even if it is too long. Example: with a gap of 10 and 300
        // available, two children of 140 take 290; a third would need 440 and wraps. The tolerance
        // keeps rounding errors from wrapping a line that just fits.
        if (_lines.Count == 0 || _wrapsLines && _lines[^1].MainSize + Gap + length > availableMain + 0.01f)
            _lines.Add(new Line { First = _items.Count, Count = 1, MainSize = length });
        else
        {
            ref var line = ref CollectionsMarshal.AsSpan(_lines)[^1];
            line.MainSize += Gap + length;
            line.Count++;
        }
        // Must come after the line was updated, because a new line takes the item count as the
        // index of its first child.
        _items.Add(item);
    }

    /// <summary>
    /// Grows or shrinks the children to fill the line. If a child reaches its size limit, the other children share the
    /// remainder.
    /// </summary>
    private void DistributeSpace(ref Line line, float available)
    {
        // A further pass is needed only if a child has just reached its limit, and such children
        // are skipped from then on, so one pass per child is enough. Example: 300 available, two
        // children of 100 that grow by 1, the first at most 120 wide. Pass one gives 120 and 150,
        // pass two adds the remaining 30 to the second child, 180.
        for (var pass = 0; pass < line.Count; pass++)
        {
            var free = available - line.MainSize;
            if (MathF.Abs(free) < 0.01f)
                return;
            var totalFactor = 0f;
            foreach (ref var item in GetItems(line))
                totalFactor += item.IsAtSizeLimit ? 0 : GetFlexFactor(item, free);
            // No child can flex any more. The remaining space, or the overflow, is left to
            // Arrange.
            if (totalFactor <= 0)
                return;
            // If the grow factors add up to less than 1, only that fraction of the free space is used, as in CSS.
            var unit = free / (free > 0 ? MathF.Max(1, totalFactor) : totalFactor);
            var limitReached = false;
            foreach (ref var item in GetItems(line))
            {
                if (item.IsAtSizeLimit)
                    continue;
                var flexedSize = item.MainSize + unit * GetFlexFactor(item, free);
                var (min, max) = _isVertical ? (item.Rect.MinSize.Y, item.Rect.MaxSize.Y) : (item.Rect.MinSize.X, item.Rect.MaxSize.X);
                // Math.Clamp throws if the minimum exceeds the maximum, so the minimum wins in
                // that case.
                var clampedSize = Math.Clamp(flexedSize, min, MathF.Max(min, max));
                item.IsAtSizeLimit = clampedSize != flexedSize;
                limitReached |= item.IsAtSizeLimit;
                line.MainSize += clampedSize - item.MainSize;
                item.MainSize = clampedSize;
            }
            if (!limitReached)
                return;
        }
    }

    /// <summary>
    /// Shrinking is weighted by size, so that long children give up more. Example: children of 300
    /// and 100 with a shrink factor of 1 that are 40 too long together become 270 and 90.
    /// </summary>
    private float GetFlexFactor(in Item item, float free) => free > 0 ? item.Rect.Grow : item.Rect.GetShrinkFactor(!_isVertical) * item.MainSize;

    /// <summary>
    /// The children of a line are contiguous in _items. The span points into the list's storage, so
    /// no items may be added while it is in use.
    /// </summary>
    private Span<Item> GetItems(in Line line) => CollectionsMarshal.AsSpan(_items).Slice(line.First, line.Count);

    private struct Item
    {
        public UiRect Rect;
        public float MainSize, CrossSize, MainMargin, CrossMargin;
        public bool IsAtSizeLimit;
    }

    private struct Line
    {
        public int First, Count;
        public float MainSize, CrossSize;
    }
}

public sealed class Row : Flex;

public sealed class Column : Flex
{
    /// <summary>
    /// Sets the main axis once at construction; a Row keeps the default, horizontal.
    /// </summary>
    public Column() => Vertical = true;
}
