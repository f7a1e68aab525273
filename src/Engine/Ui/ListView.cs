using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// A virtualized list: only has cells for the visible entries, and reuses them while scrolling. Positions are in pixels from
/// the start of the list, to the right or down.
/// </summary>
public partial class ListView : ScrollView
{
    private readonly List<ListCell> _cells = [];
    private readonly Dictionary<object, Stack<ListCell>> _pools = [];
    private float[] _starts = [0];
    private int _count;
    private IListSource? _source;
    private bool _loaded;
    private Vector2 _window;

    /// <summary>Provides the entries. The list loads them immediately or, if it is inactive, when it is activated.</summary>
    public IListSource? Source
    {
        get => _source;
        set
        {
            _source = value;
            _loaded = false;
            if (Running)
                Reload();
        }
    }

    public float Gap { get; set; }

    /// <summary>Space around all cells. Allows the first card of a carousel to be in the center.</summary>
    public Borders Padding { get; set; }

    /// <summary>Whether the list is endless: after the last entry comes the first one again.</summary>
    public bool Loops { get; set; }

    /// <summary>Cells are created when they are this close to the visible area, in pixels.</summary>
    public float LookAheadBefore { get; set; }

    /// <inheritdoc cref="LookAheadBefore"/>
    public float LookAheadAfter { get; set; }

    public event Action? Scrolled;

    /// <summary>Current cells in the order of the list.</summary>
    public IReadOnlyList<ListCell> Cells => _cells;

    public int NumberOfCells => _count;

    /// <summary>Parent of the cells. Moves when the list scrolls.</summary>
    public UiRect Container => Content!;

    protected override bool HasEnds => !Loops || _count == 0;

    private float Before => Horizontal ? Padding.Left : Padding.Top;

    private float After => Horizontal ? Padding.Right : Padding.Bottom;

    /// <summary>Length after which the entries of a looping list repeat.</summary>
    private float Round => _starts[_count] - Before;

    /// <summary>Loads all entries from the source again.</summary>
    /// <param name="at">Scroll position to start with: 0 is the start of the list, 1 the end.</param>
    public void Reload(float at = 0)
    {
        if (_source is null || Object is null)
            return;
        MakeContainer();
        Layout.Flush(); // updates the size of the list, which determines how many cells are visible
        StopJump();
        StopMovement();
        while (_cells.Count > 0)
            PutBack(_cells.Count - 1);
        _loaded = true;
        _count = Math.Max(0, _source.GetNumberOfCells(this));
        if (_starts.Length <= _count)
            _starts = new float[_count + 1];
        _starts[0] = Before;
        for (var i = 0; i < _count; i++)
            _starts[i + 1] = _starts[i] + _source.GetCellViewSize(this, i) + Gap;
        Stretch();
        ScrollPosition = at * ScrollSize;
        ShowCells();
    }

    public void RefreshCells()
    {
        for (var i = 0; i < _cells.Count; i++)
            _cells[i].RefreshCellView();
    }

    /// <summary>Returns the cell of an entry, or null if it isn't visible.</summary>
    public ListCell? CellOf(int dataIndex)
    {
        foreach (var cell in _cells)
            if (cell.DataIndex == dataIndex)
                return cell;
        return null;
    }

    /// <summary>Returns an unused cell, or else a new copy of the template. The template itself is hidden.</summary>
    public T TakeCell<T>(T template) where T : ListCell
    {
        template.Object.SetActive(false);
        return TakeCell(template, () => Template.Copy(template.Object, Container.Object).Get<T>()!);
    }

    /// <summary>For cells without a template: if there is no unused one, <paramref name="make"/> creates it.</summary>
    public T TakeCell<T>(object kind, Func<T> make) where T : ListCell
    {
        if (_pools.TryGetValue(kind, out var pool) && pool.TryPop(out var free))
        {
            free.Object.SetActive(true);
            return (T)free;
        }
        var made = make();
        made.Kind = kind;
        return made;
    }

    internal override void Made()
    {
        Vertical = !Horizontal;
        MakeContainer();
    }

    internal override void Joined()
    {
        if (!_loaded)
            Reload();
    }

    protected override void OnScrolled()
    {
        ShowCells();
        Scrolled?.Invoke();
    }

    private void MakeContainer()
    {
        if (Content is not null)
            return;
        var rect = new SceneObject("Cells", Object).Add<UiRect>();
        rect.SetAnchors(new Vector2(0, 1), new Vector2(0, 1));
        rect.Pivot = new Vector2(0, 1);
        Content = rect;
    }

    private void ShowCells()
    {
        if (_count == 0 || _source is null)
            return;
        var from = Slot(ScrollPosition - LookAheadBefore);
        var to = Slot(ScrollPosition + VisibleSize + LookAheadAfter - 0.01f);
        for (var i = _cells.Count - 1; i >= 0; i--)
            if (_cells[i].CellIndex < from || _cells[i].CellIndex > to)
                PutBack(i);
        var at = 0;
        for (var slot = from; slot <= to; slot++, at++)
            if (at >= _cells.Count || _cells[at].CellIndex != slot)
                _cells.Insert(at, Show(slot));
    }

    private ListCell Show(int slot)
    {
        var index = DataIndexOf(slot);
        var cell = _source!.GetCellView(this, index, slot);
        (cell.DataIndex, cell.CellIndex) = (index, slot);
        if (cell.Object.Parent != Container.Object)
            cell.Object.SetParent(Container.Object, keepWorld: false);
        Put(cell);
        return cell;
    }

    private void Put(ListCell cell)
    {
        var rect = cell.Object.GetOrAdd<UiRect>();
        var (start, length) = (StartOf(cell.CellIndex), _starts[cell.DataIndex + 1] - _starts[cell.DataIndex] - Gap);
        if (Horizontal)
        {
            var room = Viewport.Height - Padding.Top - Padding.Bottom;
            var across = rect.WantsHeight ? rect.WantedHeight(length) : room;
            rect.PutInGroup(start, Padding.Top + (room - across) / 2, length, across);
        }
        else
        {
            var room = Viewport.Width - Padding.Left - Padding.Right;
            var across = rect.WantsWidth ? rect.WantedWidth(room) : room;
            rect.PutInGroup(Padding.Left + (room - across) / 2, start, across, length);
        }
    }

    /// <summary>Adapts the container and the cells to the size of the visible area.</summary>
    private void Stretch()
    {
        _window = Viewport.Size;
        var length = (_count > 0 ? _starts[_count] - Gap : Before) + After;
        Container.Size = Horizontal ? new Vector2(length, _window.Y) : new Vector2(_window.X, length);
        foreach (var cell in _cells)
            Put(cell);
    }

    private void PutBack(int at)
    {
        var cell = _cells[at];
        _cells.RemoveAt(at);
        cell.DataIndex = cell.CellIndex = -1;
        if (!cell.Alive())
            return;
        cell.Object.SetActive(false);
        if (cell.Kind is not { } kind)
            return;
        if (!_pools.TryGetValue(kind, out var pool))
            _pools[kind] = pool = new Stack<ListCell>();
        pool.Push(cell);
    }
}
