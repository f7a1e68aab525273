namespace Qel.Master.Cache;

/// <summary>A cache with a fixed capacity that evicts the least recently used value. Currently unused.</summary>
public class LRUCache<TKey, TValue> where TKey : notnull
{
    private sealed class Node
    {
        public Node? next, previous;
        public TKey key = default!;
        public TValue value = default!;
    }

    private readonly Dictionary<TKey, Node> _entries;
    private readonly List<Node> _recycleNode;
    private readonly Action<TValue>? _onRemoveCache;
    private Node? _head, _tail;

    public LRUCache() : this(16, null) { }

    /// <param name="onRemoveCache">Called with each removed value.</param>
    public LRUCache(int capacity, Action<TValue>? onRemoveCache, IEqualityComparer<TKey>? comparer = null)
    {
        if (capacity < 1)
            throw new ArgumentOutOfRangeException(nameof(capacity), "Capacity should be greater than zero");
        Capacity = capacity;
        _entries = new Dictionary<TKey, Node>(capacity, comparer);
        _recycleNode = new List<Node>(capacity);
        _onRemoveCache = onRemoveCache;
    }

    public int Capacity { get; }

    public int Count => _entries.Count;

    public bool IsCapacityFull() => Count >= Capacity;

    public void Add(TKey key, TValue value)
    {
        if (!_entries.TryGetValue(key, out var node))
        {
            if (IsCapacityFull())
                Remove(_tail!.key);
            node = CreateNode();
            node.key = key;
            _entries.Add(key, node);
        }
        node.value = value;
        MoveToHead(node);
    }

    public bool TryGetValue(TKey key, out TValue? value)
    {
        var found = _entries.TryGetValue(key, out var node);
        value = found ? node!.value : default;
        if (found)
            MoveToHead(node!);
        return found;
    }

    /// <summary>Doesn't change the LRU order.</summary>
    public bool ContainsKey(TKey key) => _entries.ContainsKey(key);

    public bool Remove(TKey key)
    {
        if (!_entries.Remove(key, out var node))
            return false;
        Unlink(node);
        ReleaseNode(node);
        return true;
    }

    public void Clear()
    {
        _head = _tail = null;
        foreach (var node in _entries.Values)
            ReleaseNode(node);
        _entries.Clear();
    }

    private void MoveToHead(Node node)
    {
        if (node == _head)
            return;
        Unlink(node);
        node.next = _head;
        if (_head is not null)
            _head.previous = node;
        _head = node;
        _tail ??= node;
    }

    private void Unlink(Node node)
    {
        if (node.previous is not null)
            node.previous.next = node.next;
        if (node.next is not null)
            node.next.previous = node.previous;
        if (node == _head)
            _head = node.next;
        if (node == _tail)
            _tail = node.previous;
        node.next = node.previous = null;
    }

    private Node CreateNode()
    {
        if (_recycleNode.Count == 0)
            return new Node();
        var node = _recycleNode[^1];
        _recycleNode.RemoveAt(_recycleNode.Count - 1);
        return node;
    }

    private void ReleaseNode(Node node)
    {
        var value = node.value;
        node.next = node.previous = null;
        node.key = default!;
        node.value = default!;
        _recycleNode.Add(node);
        _onRemoveCache?.Invoke(value);
    }
}
