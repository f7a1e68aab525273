using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// A virtualized list: only has cells for the visible entries, and reuses them while scrolling. Positions are in pixels from
/// the start of the list, to the right or down.
/// </summary>
public partial class ListView : ScrollView
{
    private readonly List<ListCell> _cells = [];
    private readonly Dictionary<object, Stack<ListCell>> _cellPools = [];
    private float[] _cellStarts = [0];
    private int _entryCount;
    private IListSource? _source;
    private bool _isLoaded;
    private Vector2 _viewportSize;

    /// <summary>Provides the entries. The list loads them immediately or, if it is inactive, when it is activated.</summary>
    public IListSource? Source
    {
        get => _source;
        set
        {
            _source = value;
            _isLoaded = false;
            if (IsRunning)
                Reload();
        }
    }

    public float Gap { get; set; }

    /// <summary>Space around all cells. With enough space, even the first card of a carousel can be in the center.</summary>
    public Borders Padding { get; set; }

    /// <summary>Whether the list is endless: after the last entry, it continues with the first.</summary>
    public bool Loops { get; set; }

    /// <summary>
    /// Cells are created before they become visible: as soon as they are within this distance of the visible area, in pixels.
    /// </summary>
    public float LookAheadBefore { get; set; }

    /// <inheritdoc cref="LookAheadBefore"/>
    public float LookAheadAfter { get; set; }

    public event Action? Scrolled;

    /// <summary>Current cells in the order of the list.</summary>
    public IReadOnlyList<ListCell> Cells => _cells;

    public int EntryCount => _entryCount;

    /// <summary>Parent of the cells. Moves when the list scrolls.</summary>
    public UiRect Container => Content!;

    protected override bool HasEnds => !Loops || _entryCount == 0;

    private float PaddingBefore => Horizontal ? Padding.Left : Padding.Top;

    private float PaddingAfter => Horizontal ? Padding.Right : Padding.Bottom;

    /// <summary>Length after which the entries of a looping list repeat.</summary>
    private float LoopLength => _cellStarts[_entryCount] - PaddingBefore;

    /// <summary>Loads all entries from the source again.</summary>
    /// <param name="normalizedPosition">Scroll position to start with: 0 is the start of the list, 1 the end.</param>
    public void Reload(float normalizedPosition = 0)
    {
        if (_source is null || Object is null)
            return;
        CreateContainer();
        Layout.Flush(); // updates the size of the list, which determines how many cells are visible
        StopJump();
        StopMovement();
        while (_cells.Count > 0)
            ReturnToPool(_cells.Count - 1);
        _isLoaded = true;
        _entryCount = Math.Max(0, _source.GetNumberOfCells(this));
        if (_cellStarts.Length <= _entryCount)
            _cellStarts = new float[_entryCount + 1];
        _cellStarts[0] = PaddingBefore;
        for (var i = 0; i < _entryCount; i++)
            _cellStarts[i + 1] = _cellStarts[i] + _source.GetCellViewSize(this, i) + Gap;
        ResizeContainer();
        ScrollPosition = normalizedPosition * MaxScrollPosition;
        UpdateCells();
    }

    public void RefreshCells()
    {
        for (var i = 0; i < _cells.Count; i++)
            _cells[i].RefreshCellView();
    }

    /// <summary>Returns the cell of an entry, or null if it isn't visible.</summary>
    public ListCell? FindCell(int dataIndex)
    {
        foreach (var cell in _cells)
            if (cell.DataIndex == dataIndex)
                return cell;
        return null;
    }

    /// <summary>Returns a pooled cell, or a new copy of the template if the pool is empty. Hides the template itself.</summary>
    public T TakeCell<T>(T template) where T : ListCell
    {
        template.Object.SetActive(false);
        return TakeCell(template, () => Template.Copy(template.Object, Container.Object).Get<T>()!);
    }

    /// <summary>
    /// Returns a pooled cell, or calls <paramref name="createCell"/> if the pool is empty. For cells without a template.
    /// </summary>
    public T TakeCell<T>(object poolKey, Func<T> createCell) where T : ListCell
    {
        if (_cellPools.TryGetValue(poolKey, out var pool) && pool.TryPop(out var free))
        {
            free.Object.SetActive(true);
            return (T)free;
        }
        var cell = createCell();
        cell.PoolKey = poolKey;
        return cell;
    }

    internal override void OnCreateInternal()
    {
        Vertical = !Horizontal;
        CreateContainer();
    }

    internal override void OnEnableInternal()
    {
        if (!_isLoaded)
            Reload();
    }

    protected override void OnScrolled()
    {
        UpdateCells();
        Scrolled?.Invoke();
    }

    private void CreateContainer()
    {
        if (Content is not null)
            return;
        var rect = new SceneObject("Cells", Object).Add<UiRect>();
        rect.SetAnchors(new Vector2(0, 1), new Vector2(0, 1));
        rect.Pivot = new Vector2(0, 1);
        Content = rect;
    }

    private void UpdateCells()
    {
        if (_entryCount == 0 || _source is null)
            return;
        var from = GetCellIndexAt(ScrollPosition - LookAheadBefore);
        var to = GetCellIndexAt(ScrollPosition + VisibleSize + LookAheadAfter - 0.01f);
        for (var i = _cells.Count - 1; i >= 0; i--)
            if (_cells[i].CellIndex < from || _cells[i].CellIndex > to)
                ReturnToPool(i);
        var at = 0;
        for (var cellIndex = from; cellIndex <= to; cellIndex++, at++)
            if (at >= _cells.Count || _cells[at].CellIndex != cellIndex)
                _cells.Insert(at, Show(cellIndex));
    }

    private ListCell Show(int cellIndex)
    {
        var index = GetDataIndex(cellIndex);
        var cell = _source!.GetCellView(this, index, cellIndex);
        (cell.DataIndex, cell.CellIndex) = (index, cellIndex);
        if (cell.Object.Parent != Container.Object)
            cell.Object.SetParent(Container.Object, keepWorldTransform: false);
        Put(cell);
        return cell;
    }

    private void Put(ListCell cell)
    {
        var rect = cell.Object.GetOrAdd<UiRect>();
        var (start, length) = (GetCellStart(cell.CellIndex), _cellStarts[cell.DataIndex + 1] - _cellStarts[cell.DataIndex] - Gap);
        if (Horizontal)
        {
            var availableSize = Viewport.Height - Padding.Top - Padding.Bottom;
            var crossSize = rect.HasFixedHeight ? rect.GetPreferredHeight(length) : availableSize;
            rect.PlaceInGroup(start, Padding.Top + (availableSize - crossSize) / 2, length, crossSize);
        }
        else
        {
            var availableSize = Viewport.Width - Padding.Left - Padding.Right;
            var crossSize = rect.HasFixedWidth ? rect.GetPreferredWidth(availableSize) : availableSize;
            rect.PlaceInGroup(Padding.Left + (availableSize - crossSize) / 2, start, crossSize, length);
        }
    }

    /// <summary>Adapts the container and the cells to the size of the visible area.</summary>
    private void ResizeContainer()
    {
        _viewportSize = Viewport.Size;
        var length = (_entryCount > 0 ? _cellStarts[_entryCount] - Gap : PaddingBefore) + PaddingAfter;
        Container.Size = Horizontal ? new Vector2(length, _viewportSize.Y) : new Vector2(_viewportSize.X, length);
        foreach (var cell in _cells)
            Put(cell);
    }

    private void ReturnToPool(int index)
    {
        var cell = _cells[index];
        _cells.RemoveAt(index);
        cell.DataIndex = cell.CellIndex = -1;
        if (!cell.IsAlive())
            return;
        cell.Object.SetActive(false);
        if (cell.PoolKey is not { } poolKey)
            return;
        if (!_cellPools.TryGetValue(poolKey, out var pool))
            _cellPools[poolKey] = pool = new Stack<ListCell>();
        pool.Push(cell);
    }
}
