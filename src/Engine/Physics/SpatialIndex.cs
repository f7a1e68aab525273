using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Spatial hash that finds colliders by area. There is one grid per size class, so that a few large colliders don't
/// slow down the search among many small ones. A collider is stored in the finest grid whose cells are at least as large as
/// the collider, and there only in the cell that contains its center. The grids (64 x 64 cells) repeat across the world, so
/// searches also compare bounding boxes.
/// </summary>
internal sealed class SpatialIndex
{
    private const int GridCount = 6;
    private const int OversizeClass = GridCount; // colliders that are too large for any grid; every search tests all of them
    private const int CellsPerSide = 64;
    private const int CellsPerGrid = CellsPerSide * CellsPerSide;

    private readonly int[] _firstNodes = new int[GridCount * CellsPerGrid + 1];
    private readonly int[] _countsBySizeClass = new int[GridCount + 1];
    private Node[] _nodes = new Node[64];
    private Entry[] _entries = new Entry[64];
    private int _nodeCount;
    private int _colliderCount;
    private int _firstFreeNode = -1;

    /// <summary>The data that searches read for each collider. Kept small, so that a large crowd fits into the CPU cache.</summary>
    private struct Node
    {
        public Vector2 Min, Max;
        public int NextNode;
    }

    private struct Entry
    {
        public Collider? Collider;
        public int Cell, SizeClass, PreviousNode;
    }

    public SpatialIndex() => Array.Fill(_firstNodes, -1);

    public int Add(Collider collider, Vector2 min, Vector2 max)
    {
        var node = _firstFreeNode;
        if (node >= 0)
            _firstFreeNode = _nodes[node].NextNode;
        else
        {
            if (_nodeCount == _nodes.Length)
            {
                Array.Resize(ref _nodes, _nodeCount * 2);
                Array.Resize(ref _entries, _nodeCount * 2);
            }
            node = _nodeCount++;
        }
        _colliderCount++;
        _entries[node].Collider = collider;
        (_nodes[node].Min, _nodes[node].Max) = (min, max);
        Link(node, FindCell(min, max, out var sizeClass), sizeClass);
        return node;
    }

    public void Move(int node, Vector2 min, Vector2 max)
    {
        (_nodes[node].Min, _nodes[node].Max) = (min, max);
        var cell = FindCell(min, max, out var sizeClass);
        if (cell == _entries[node].Cell)
            return;
        Unlink(node);
        Link(node, cell, sizeClass);
    }

    public void Remove(int node)
    {
        Unlink(node);
        _entries[node].Collider = null;
        _nodes[node].NextNode = _firstFreeNode;
        _firstFreeNode = node;
        if (--_colliderCount == 0)
            (_nodeCount, _firstFreeNode) = (0, -1); // the index is empty: restart at node 0, so that battles are deterministic
    }

    /// <summary>Adds all colliders whose bounding box overlaps the given box, in arbitrary order.</summary>
    public void Query(Vector2 min, Vector2 max, List<Collider> results)
    {
        for (var sizeClass = 0; sizeClass < OversizeClass; sizeClass++)
        {
            if (_countsBySizeClass[sizeClass] == 0)
                continue;
            var cellSize = (float)(1 << sizeClass);
            var (left, right) = (MathF.Floor(min.X / cellSize - 0.5f), MathF.Floor(max.X / cellSize + 0.5f));
            var (bottom, top) = (MathF.Floor(min.Y / cellSize - 0.5f), MathF.Floor(max.Y / cellSize + 0.5f));
            if (!(right - left < CellsPerSide && top - bottom < CellsPerSide && (right - left) * (top - bottom) < _nodeCount))
            {
                QueryByLinearScan(sizeClass, min, max, results);
                continue;
            }
            for (var y = (int)bottom; y <= (int)top; y++)
                for (var x = (int)left; x <= (int)right; x++)
                    QueryCell(GetCellIndex(x, y, sizeClass), min, max, results);
        }
        if (_countsBySizeClass[OversizeClass] > 0)
            QueryCell(GridCount * CellsPerGrid, min, max, results);
    }

    /// <summary>Adds all colliders to <paramref name="results"/>, in deterministic order.</summary>
    public void GetAll(List<Collider> results)
    {
        for (var i = 0; i < _nodeCount; i++)
            if (_entries[i].Collider is { } collider)
                results.Add(collider);
    }

    private void QueryCell(int cell, Vector2 min, Vector2 max, List<Collider> results)
    {
        var nodes = _nodes;
        for (var i = _firstNodes[cell]; i >= 0; i = nodes[i].NextNode)
            if (Overlaps(nodes[i], min, max))
                results.Add(_entries[i].Collider!);
    }

    /// <summary>
    /// Searches the grid of one size class by testing all colliders instead of all cells. Faster if the search area covers more
    /// cells than there are colliders.
    /// </summary>
    private void QueryByLinearScan(int sizeClass, Vector2 min, Vector2 max, List<Collider> results)
    {
        for (var i = 0; i < _nodeCount; i++)
            if (_entries[i].Collider is { } collider && _entries[i].SizeClass == sizeClass && Overlaps(_nodes[i], min, max))
                results.Add(collider);
    }

    private static bool Overlaps(in Node node, Vector2 min, Vector2 max) =>
        node.Min.X <= max.X && node.Max.X >= min.X && node.Min.Y <= max.Y && node.Max.Y >= min.Y;

    private static int FindCell(Vector2 min, Vector2 max, out int sizeClass)
    {
        var extent = Math.Max(max.X - min.X, max.Y - min.Y);
        sizeClass = 0;
        while (sizeClass < OversizeClass && !(extent <= 1 << sizeClass))
            sizeClass++;
        if (sizeClass == OversizeClass)
            return GridCount * CellsPerGrid;
        var center = (min + max) / (2 << sizeClass);
        return GetCellIndex((int)MathF.Floor(center.X), (int)MathF.Floor(center.Y), sizeClass);
    }

    private static int GetCellIndex(int x, int y, int sizeClass) => sizeClass * CellsPerGrid + (y & CellsPerSide - 1) * CellsPerSide + (x & CellsPerSide - 1);

    private void Link(int node, int cell, int sizeClass)
    {
        ref var first = ref _firstNodes[cell];
        _nodes[node].NextNode = first;
        if (first >= 0)
            _entries[first].PreviousNode = node;
        first = node;
        _entries[node] = _entries[node] with { Cell = cell, SizeClass = sizeClass, PreviousNode = -1 };
        _countsBySizeClass[sizeClass]++;
    }

    private void Unlink(int node)
    {
        var (next, entry) = (_nodes[node].NextNode, _entries[node]);
        if (entry.PreviousNode >= 0)
            _nodes[entry.PreviousNode].NextNode = next;
        else
            _firstNodes[entry.Cell] = next;
        if (next >= 0)
            _entries[next].PreviousNode = entry.PreviousNode;
        _countsBySizeClass[entry.SizeClass]--;
    }
}
