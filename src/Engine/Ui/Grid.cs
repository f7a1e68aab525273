/*
 * Places children in a table whose cells share one size. Measure and Arrange both call
 * MeasureCells, which derives the cell size and the number of columns from the available width, so
 * the two agree if they get the same width. Nothing is kept between the calls except the settings.
 */
using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Arranges children in cells of equal size, row by row.</summary>
public sealed class Grid : LayoutGroup
{
    private int _columns;
    private float _cellWidth = float.NaN, _cellHeight = float.NaN;

    /// <summary>Number of columns. 0: as many as fit.</summary>
    public int Columns { get => _columns; set => Set(ref _columns, value); }

    /// <summary>Width of all cells. Children are resized to it. NaN: the width of the widest child.</summary>
    public float CellWidth { get => _cellWidth; set => Set(ref _cellWidth, value); }

    /// <summary>Height of all cells. Children are resized to it. NaN: the height of the tallest child.</summary>
    public float CellHeight { get => _cellHeight; set => Set(ref _cellHeight, value); }

    internal override Vector2 Measure(float width)
    {
        var (cell, columns, count) = MeasureCells(width - TotalPadding.X);
        // Rounds up: 7 children in 3 columns give (7 + 2) / 3 = 3 rows.
        var rows = (count + columns - 1) / columns;
        // Fewer children than columns claim only the width they need. This has to follow the
        // division above, because without children it sets the columns to 0.
        columns = Math.Min(columns, count);
        return TotalPadding + new Vector2(
            columns * cell.X + Math.Max(0, columns - 1) * Gap,
            rows * cell.Y + Math.Max(0, rows - 1) * LineGap);
    }

    internal override void Arrange(Vector2 size)
    {
        var availableWidth = size.X - TotalPadding.X;
        var (cell, columns, _) = MeasureCells(availableWidth);
        var (before, between) = GetSpacing(availableWidth - columns * cell.X - (columns - 1) * Gap, columns);
        var cellIndex = 0;
        for (var i = 0; i < Object.Children.Count; i++)
        {
            if (!IsInLayout(Object.Children[i], out var rect))
                continue;
            // The index counts only children that take part in the layout, so others leave no
            // empty cell. With 3 columns, index 4 is in the second column of the second row.
            var left = Padding.Left + before + cellIndex % columns * (cell.X + Gap + between);
            var top = Padding.Top + cellIndex / columns * (cell.Y + LineGap);
            // A child with a fixed size keeps it, centered in the cell, but only if the cell size
            // is automatic; an explicit cell size overrides it.
            var width = float.IsNaN(_cellWidth) && rect.HasFixedWidth ? rect.GetPreferredWidth(cell.X) : cell.X;
            var height = float.IsNaN(_cellHeight) && rect.HasFixedHeight ? rect.GetPreferredHeight(width) : cell.Y;
            rect.PlaceInGroup(MathF.Round(left + (cell.X - width) / 2), MathF.Round(top + (cell.Y - height) / 2), width, height);
            cellIndex++;
        }
    }

    private (Vector2 Cell, int Columns, int Count) MeasureCells(float availableWidth)
    {
        var cell = new Vector2(_cellWidth, _cellHeight);
        var count = 0;
        var largest = Vector2.Zero;
        for (var i = 0; i < Object.Children.Count; i++)
        {
            if (!IsInLayout(Object.Children[i], out var rect))
                continue;
            count++;
            // The height is measured at the child's own width, which can be smaller than the final
            // cell width.
            var width = float.IsNaN(cell.X) ? rect.GetPreferredWidth(availableWidth) : cell.X;
            largest = Vector2.Max(largest, new Vector2(width, float.IsNaN(cell.Y) ? rect.GetPreferredHeight(width) : cell.Y));
        }
        if (float.IsNaN(cell.X))
            cell.X = largest.X;
        if (float.IsNaN(cell.Y))
            cell.Y = largest.Y;
        // The last column needs no gap, so one gap is added to the available width: with 320
        // available, cells of 100 and a gap of 10, 330 / 110 gives 3 columns. The tolerance guards
        // against rounding down. With unlimited width, all children form one row.
        var columns = _columns > 0 ? _columns
            : float.IsFinite(availableWidth) ? (int)((availableWidth + Gap + 0.01f) / MathF.Max(1, cell.X + Gap))
            : count;
        // At least one column, even without children or space, because callers divide by it.
        return (cell, Math.Max(1, columns), count);
    }
}
