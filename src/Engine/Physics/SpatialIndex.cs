using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Spatial hash that finds colliders by area. There is one grid per size class, so that a few large colliders don't
/// slow down the search among many small ones. A collider is stored in a single cell: the one that contains its center,
/// in the grid whose cells are just large enough. The grids (64 x 64 cells) repeat across the world, therefore searches
/// also compare bounding boxes.
/// </summary>
internal sealed class SpatialIndex
{
    private const int Sizes = 6;
    private const int Widest = Sizes; // for colliders larger than any cell: a single list that every search goes through
    private const int Side = 64;
    private const int CellsOfSize = Side * Side;

    private readonly int[] _first = new int[Sizes * CellsOfSize + 1];
    private readonly int[] _counts = new int[Sizes + 1];
    private Node[] _nodes = new Node[64];
    private Place[] _places = new Place[64];
    private int _top;
    private int _used;
    private int _free = -1;

    /// <summary>The data that searches read for each collider. Kept small, so that a large crowd fits into the CPU cache.</summary>
    private struct Node
    {
        public Vector2 Min, Max;
        public int Next;
    }

    private struct Place
    {
        public Collider? Owner;
        public int Cell, Size, Previous;
    }

    public SpatialIndex() => Array.Fill(_first, -1);

    public int Add(Collider owner, Vector2 min, Vector2 max)
    {
        var node = _free;
        if (node >= 0)
            _free = _nodes[node].Next;
        else
        {
            if (_top == _nodes.Length)
            {
                Array.Resize(ref _nodes, _top * 2);
                Array.Resize(ref _places, _top * 2);
            }
            node = _top++;
        }
        _used++;
        _places[node].Owner = owner;
        (_nodes[node].Min, _nodes[node].Max) = (min, max);
        Link(node, CellOf(min, max, out var size), size);
        return node;
    }

    public void Move(int node, Vector2 min, Vector2 max)
    {
        (_nodes[node].Min, _nodes[node].Max) = (min, max);
        var cell = CellOf(min, max, out var size);
        if (cell == _places[node].Cell)
            return;
        Unlink(node);
        Link(node, cell, size);
    }

    public void Remove(int node)
    {
        Unlink(node);
        _places[node].Owner = null;
        _nodes[node].Next = _free;
        _free = node;
        if (--_used == 0)
            (_top, _free) = (0, -1); // reuse nodes in the same order in every scene: battles must be deterministic
    }

    /// <summary>Adds all colliders whose bounding box overlaps the given one, in arbitrary order.</summary>
    public void Collect(Vector2 min, Vector2 max, List<Collider> found)
    {
        for (var size = 0; size < Widest; size++)
        {
            if (_counts[size] == 0)
                continue;
            var cell = (float)(1 << size);
            var (left, right) = (MathF.Floor(min.X / cell - 0.5f), MathF.Floor(max.X / cell + 0.5f));
            var (bottom, top) = (MathF.Floor(min.Y / cell - 0.5f), MathF.Floor(max.Y / cell + 0.5f));
            if (!(right - left < Side && top - bottom < Side && (right - left) * (top - bottom) < _top))
            {
                CollectSize(size, min, max, found);
                continue;
            }
            for (var y = (int)bottom; y <= (int)top; y++)
                for (var x = (int)left; x <= (int)right; x++)
                    CollectCell(Cell(x, y, size), min, max, found);
        }
        if (_counts[Widest] > 0)
            CollectCell(Sizes * CellsOfSize, min, max, found);
    }

    /// <summary>Adds all colliders, in the order of their nodes.</summary>
    public void CollectAll(List<Collider> found)
    {
        for (var i = 0; i < _top; i++)
            if (_places[i].Owner is { } owner)
                found.Add(owner);
    }

    private void CollectCell(int cell, Vector2 min, Vector2 max, List<Collider> found)
    {
        var nodes = _nodes;
        for (var i = _first[cell]; i >= 0; i = nodes[i].Next)
            if (Meets(nodes[i], min, max))
                found.Add(_places[i].Owner!);
    }

    /// <summary>Goes through all colliders instead of cells. Faster if the area has more cells than there are colliders.</summary>
    private void CollectSize(int size, Vector2 min, Vector2 max, List<Collider> found)
    {
        for (var i = 0; i < _top; i++)
            if (_places[i].Owner is { } owner && _places[i].Size == size && Meets(_nodes[i], min, max))
                found.Add(owner);
    }

    private static bool Meets(in Node node, Vector2 min, Vector2 max) =>
        node.Min.X <= max.X && node.Max.X >= min.X && node.Min.Y <= max.Y && node.Max.Y >= min.Y;

    private static int CellOf(Vector2 min, Vector2 max, out int size)
    {
        var extent = Math.Max(max.X - min.X, max.Y - min.Y);
        size = 0;
        while (size < Widest && !(extent <= 1 << size))
            size++;
        if (size == Widest)
            return Sizes * CellsOfSize;
        var middle = (min + max) / (2 << size);
        return Cell((int)MathF.Floor(middle.X), (int)MathF.Floor(middle.Y), size);
    }

    private static int Cell(int x, int y, int size) => size * CellsOfSize + (y & Side - 1) * Side + (x & Side - 1);

    private void Link(int node, int cell, int size)
    {
        ref var first = ref _first[cell];
        _nodes[node].Next = first;
        if (first >= 0)
            _places[first].Previous = node;
        first = node;
        _places[node] = _places[node] with { Cell = cell, Size = size, Previous = -1 };
        _counts[size]++;
    }

    private void Unlink(int node)
    {
        var (next, place) = (_nodes[node].Next, _places[node]);
        if (place.Previous >= 0)
            _nodes[place.Previous].Next = next;
        else
            _first[place.Cell] = next;
        if (next >= 0)
            _places[next].Previous = place.Previous;
        _counts[place.Size]--;
    }
}
