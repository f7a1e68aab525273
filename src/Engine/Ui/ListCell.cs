namespace Emberwatch.Engine;

/// <summary>A row or card of a <see cref="ListView"/>. Reused for other entries while the list scrolls.</summary>
[RequireComponent(typeof(UiRect))]
public class ListCell : Component
{
    /// <summary>Index of the displayed entry in the <see cref="IListSource"/>.</summary>
    public int DataIndex { get; internal set; } = -1;

    /// <summary>
    /// Position in the list. If the list loops, each repetition of an entry has its own position, but the same
    /// <see cref="DataIndex"/>.
    /// </summary>
    public int CellIndex { get; internal set; } = -1;

    /// <summary>Identifies the pool to which the cell returns. Interchangeable cells have the same key.</summary>
    internal object? PoolKey;

    /// <summary>Updates the content of the cell. Called by <see cref="ListView.RefreshCells"/>.</summary>
    public virtual void RefreshCellView() { }
}

/// <summary>Provides the entries and cells of a <see cref="ListView"/>.</summary>
public interface IListSource
{
    int GetNumberOfCells(ListView list);

    /// <summary>Height of a cell in a vertical list, width in a horizontal one.</summary>
    float GetCellViewSize(ListView list, int dataIndex);

    /// <summary>Returns a cell that displays an entry. Get the cell from <see cref="ListView.TakeCell{T}(T)"/>.</summary>
    ListCell GetCellView(ListView list, int dataIndex, int cellIndex);
}
