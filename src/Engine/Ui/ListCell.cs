namespace Emberwatch.Engine;

/// <summary>One row or card of a <see cref="ListView"/>. It shows one entry, and later another.</summary>
[Needs(typeof(UiRect))]
public class ListCell : Component
{
    /// <summary>The entry that it shows.</summary>
    public int DataIndex { get; internal set; } = -1;

    /// <summary>Its place in the list; in a looping one the entries come again and again.</summary>
    public int CellIndex { get; internal set; } = -1;

    /// <summary>Cells made from the same one serve each other.</summary>
    internal object? Kind;

    /// <summary>The list asks for the entry to be shown anew.</summary>
    public virtual void RefreshCellView() { }
}

/// <summary>Tells a <see cref="ListView"/> what to show.</summary>
public interface IListSource
{
    int GetNumberOfCells(ListView list);

    /// <summary>Height in a list that scrolls up and down, else width.</summary>
    float GetCellViewSize(ListView list, int dataIndex);

    /// <summary>Takes a cell with <see cref="ListView.TakeCell{T}(T)"/> and fills it.</summary>
    ListCell GetCellView(ListView list, int dataIndex, int cellIndex);
}
