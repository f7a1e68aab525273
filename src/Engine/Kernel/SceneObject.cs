namespace Emberwatch.Engine;

/// <summary>
/// A thing in the scene tree: a name, a place, children, and components that give it life.
/// Activity is answered inside the call that changes it: when <see cref="SetActive"/> or
/// <see cref="Add{T}"/> returns, every create and enable hook has run.
/// </summary>
public sealed partial class SceneObject
{
    private static int s_lastId;

    private readonly List<SceneObject> _children = [];
    private readonly List<Component> _components = [];
    private bool _activeSelf;

    public SceneObject(string name, SceneObject? parent = null, bool active = true)
    {
        Id = ++s_lastId;
        Name = name;
        Parent = parent;
        if (parent is null)
            Scenes.AddRoot(this);
        else
        {
            Layer = parent.Layer;
            parent._children.Add(this);
        }
        StructureVersion++;
        _activeSelf = active;
        Active = active && (parent?.Active ?? true);
        parent?.TellChildrenChanged();
    }

    /// <summary>Grows whenever any object is made, moved, removed, shown or hidden; caches of the tree compare it.</summary>
    public static int StructureVersion { get; internal set; }

    /// <summary>What templates remember about the objects they have built.</summary>
    internal object? Origin { get; set; }

    public int Id { get; }

    public string Name { get; set; }

    /// <summary>Free mark that game code compares ("wall", "pickup").</summary>
    public string Tag { get; set; } = "";

    /// <summary>One of 32 numbered groups, see <see cref="Layers"/>. New children take over their parent's.</summary>
    public int Layer { get; set; }

    public SceneObject? Parent { get; private set; }

    public IReadOnlyList<SceneObject> Children => _children;

    public IReadOnlyList<Component> Components => _components;

    /// <summary>This object's own switch; see <see cref="Active"/> for what counts.</summary>
    public bool ActiveSelf => _activeSelf;

    /// <summary>Switched on together with all its ancestors.</summary>
    public bool Active { get; private set; }

    public bool IsDestroyed { get; private set; }

    /// <summary>A component here draws what can be seen below.</summary>
    internal bool IsStage { get; private set; }

    /// <summary>
    /// Pools raise this each time the object begins to serve someone else.
    /// Who keeps a reference past a frame keeps a <see cref="Handle{T}"/>, which compares it.
    /// </summary>
    public int UseNumber { get; private set; }

    public void BeginNewUse() => UseNumber++;

    // ---- tree

    /// <summary>Direct child of exactly this name.</summary>
    public SceneObject? Child(string name)
    {
        for (var i = 0; i < _children.Count; i++)
            if (_children[i].Name == name)
                return _children[i];
        return null;
    }

    /// <summary>Place among the siblings: later ones are drawn on top.</summary>
    public int SiblingIndex
    {
        get => Siblings.IndexOf(this);
        set
        {
            var siblings = Siblings;
            siblings.Remove(this);
            siblings.Insert(Math.Clamp(value, 0, siblings.Count), this);
            StructureVersion++;
            Parent?.TellChildrenChanged();
        }
    }

    public void MoveToFirst() => SiblingIndex = 0;

    public void MoveToLast() => SiblingIndex = int.MaxValue;

    private List<SceneObject> Siblings => Parent?._children ?? Scenes.RootsOf(this);

    /// <summary>Hangs the object elsewhere. Keeps its place in the world, or the numbers relative to its parent.</summary>
    public void SetParent(SceneObject? parent, bool keepWorld = true)
    {
        if (parent == Parent)
            return;
        for (var at = parent; at is not null; at = at.Parent)
            if (at == this)
                throw new InvalidOperationException($"'{Name}' can't hang below itself.");
        var (position, rotation, scale) = keepWorld ? (Position, Rotation, WorldScale) : default;
        var before = Parent;
        if (before is null)
            Scenes.RemoveRoot(this);
        else
            before._children.Remove(this);
        Parent = parent;
        if (parent is null)
            Scenes.AddRoot(this);
        else
            parent._children.Add(this);
        StructureVersion++;
        MarkMoved();
        if (keepWorld)
        {
            Position = position;
            Rotation = rotation;
            WorldScale = scale;
        }
        for (var i = 0; i < _components.Count; i++)
            _components[i].RunParentChanged(keepWorld);
        before?.TellChildrenChanged();
        parent?.TellChildrenChanged();
        RefreshActive();
    }

    private void TellChildrenChanged()
    {
        for (var i = 0; i < _components.Count; i++)
            _components[i].RunChildrenChanged();
    }

    // ---- activity

    public void SetActive(bool active)
    {
        if (IsDestroyed || _activeSelf == active)
            return;
        _activeSelf = active;
        RefreshActive();
    }

    /// <summary>
    /// Brings everything here and below in step with the switches above it. Also when this object's own activity is as
    /// before: the hook of an ancestor may have moved it away before its turn came.
    /// </summary>
    private void RefreshActive()
    {
        var active = _activeSelf && (Parent?.Active ?? true);
        if (active != Active)
        {
            StructureVersion++;
            MarkActive(active);
        }
        if (active)
            Walk(static component => component.RunCreate());
        Walk(static component => component.Settle());
    }

    private void MarkActive(bool active)
    {
        Active = active;
        for (var i = 0; i < _children.Count; i++)
            if (_children[i]._activeSelf && _children[i].Active != active)
                _children[i].MarkActive(active);
    }

    /// <summary>Hooks may add, move and remove objects while this walks, so it goes over copies.</summary>
    private void Walk(Action<Component> visit)
    {
        if (_components.Count == 1)
            visit(_components[0]);
        else if (_components.Count > 1)
        {
            var count = _components.Count;
            var copy = System.Buffers.ArrayPool<Component>.Shared.Rent(count);
            _components.CopyTo(copy);
            for (var i = 0; i < count; i++)
                visit(copy[i]);
            System.Buffers.ArrayPool<Component>.Shared.Return(copy, clearArray: true);
        }
        if (_children.Count == 0)
            return;
        var children = _children.Count;
        var all = System.Buffers.ArrayPool<SceneObject>.Shared.Rent(children);
        _children.CopyTo(all);
        for (var i = 0; i < children; i++)
            all[i].Walk(visit);
        System.Buffers.ArrayPool<SceneObject>.Shared.Return(all, clearArray: true);
    }

    // ---- end

    /// <summary>Removes the object at the end of this frame; until then it is alive.</summary>
    public void Destroy()
    {
        if (!IsDestroyed)
            Loop.DestroyLater(this);
    }

    /// <summary>Removes the object and everything below it before the call returns.</summary>
    public void DestroyNow()
    {
        if (IsDestroyed)
            return;
        if (Active)
        {
            _activeSelf = false;
            RefreshActive();
        }
        if (IsDestroyed)
            return; // a disable hook was faster
        if (Parent is null)
            Scenes.RemoveRoot(this);
        else
            Parent._children.Remove(this);
        StructureVersion++;
        Parent?.TellChildrenChanged();
        Bury();
    }

    private void Bury()
    {
        IsDestroyed = true;
        Walk(static component => component.RunDestroy());
        MarkDestroyed();
    }

    private void MarkDestroyed()
    {
        IsDestroyed = true;
        foreach (var child in _children)
            child.MarkDestroyed();
    }

    public override string ToString() => $"{Name}#{Id}";
}
