namespace Emberwatch.Engine;

/// <summary>
/// A node of the scene tree. It has a name, a transform, children and components.
/// Create and enable hooks run synchronously: they have finished when <see cref="SetActive"/> or <see cref="Add{T}"/> returns.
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
        SceneTreeVersion++;
        _activeSelf = active;
        Active = active && (parent?.Active ?? true);
        parent?.NotifyChildrenChanged();
    }

    /// <summary>
    /// Incremented when any object is created, destroyed, (de)activated or moved in the tree. Caches of the tree compare this
    /// number to detect that they are outdated.
    /// </summary>
    public static int SceneTreeVersion { get; internal set; }

    /// <summary>The template element that this object was built from. Null if it wasn't created by a template.</summary>
    internal object? TemplateOrigin { get; set; }

    public int Id { get; }

    public string Name { get; set; }

    /// <summary>Free text by which game code recognizes objects, such as "wall" or "pickup".</summary>
    public string Tag { get; set; } = "";

    /// <summary>Index of one of the 32 <see cref="Layers"/>. New objects inherit the layer of their parent.</summary>
    public int Layer { get; set; }

    public SceneObject? Parent { get; private set; }

    public IReadOnlyList<SceneObject> Children => _children;

    public IReadOnlyList<Component> Components => _components;

    /// <summary>Whether this object is set active, regardless of its ancestors. See <see cref="Active"/>.</summary>
    public bool ActiveSelf => _activeSelf;

    /// <summary>Whether this object and all its ancestors are set active.</summary>
    public bool Active { get; private set; }

    public bool IsDestroyed { get; private set; }

    /// <summary>Whether one of the components is an <see cref="IRenderRoot"/>, which draws the descendants itself.</summary>
    internal bool IsRenderRoot { get; private set; }

    /// <summary>
    /// Incremented whenever a pool reuses the object. To keep a reference for longer than a frame, use a
    /// <see cref="Handle{T}"/>: it compares this number.
    /// </summary>
    public int Generation { get; private set; }

    public void IncrementGeneration() => Generation++;

    // ---- parent, siblings and children

    /// <summary>Returns the direct child with exactly this name, or null.</summary>
    public SceneObject? FindChild(string name)
    {
        for (var i = 0; i < _children.Count; i++)
            if (_children[i].Name == name)
                return _children[i];
        return null;
    }

    /// <summary>Index among the siblings. Later siblings are drawn on top.</summary>
    public int SiblingIndex
    {
        get => Siblings.IndexOf(this);
        set
        {
            var siblings = Siblings;
            siblings.Remove(this);
            siblings.Insert(Math.Clamp(value, 0, siblings.Count), this);
            SceneTreeVersion++;
            Parent?.NotifyChildrenChanged();
        }
    }

    public void SetAsFirstSibling() => SiblingIndex = 0;

    public void SetAsLastSibling() => SiblingIndex = int.MaxValue;

    private List<SceneObject> Siblings => Parent?._children ?? Scenes.GetRootList(this);

    /// <summary>Moves the object to another parent; null makes it a root object.</summary>
    /// <param name="keepWorldTransform">Keeps the position, rotation and scale in world space instead of the local values.</param>
    public void SetParent(SceneObject? parent, bool keepWorldTransform = true)
    {
        if (parent == Parent)
            return;
        for (var ancestor = parent; ancestor is not null; ancestor = ancestor.Parent)
            if (ancestor == this)
                throw new InvalidOperationException($"'{Name}' can't be a child of itself or of its own descendant.");
        var (position, rotation, scale) = keepWorldTransform ? (Position, Rotation, WorldScale) : default;
        var oldParent = Parent;
        if (oldParent is null)
            Scenes.RemoveRoot(this);
        else
            oldParent._children.Remove(this);
        Parent = parent;
        if (parent is null)
            Scenes.AddRoot(this);
        else
            parent._children.Add(this);
        SceneTreeVersion++;
        MarkMatrixDirty();
        if (keepWorldTransform)
        {
            Position = position;
            Rotation = rotation;
            WorldScale = scale;
        }
        for (var i = 0; i < _components.Count; i++)
            _components[i].RunParentChanged(keepWorldTransform);
        oldParent?.NotifyChildrenChanged();
        parent?.NotifyChildrenChanged();
        UpdateActiveState();
    }

    private void NotifyChildrenChanged()
    {
        for (var i = 0; i < _components.Count; i++)
            _components[i].RunChildrenChanged();
    }

    // ---- activation

    public void SetActive(bool active)
    {
        if (IsDestroyed || _activeSelf == active)
            return;
        _activeSelf = active;
        UpdateActiveState();
    }

    /// <summary>Updates <see cref="Active"/> and runs all pending create, enable and disable hooks of this subtree.</summary>
    private void UpdateActiveState()
    {
        var active = _activeSelf && (Parent?.Active ?? true);
        if (active != Active)
        {
            SceneTreeVersion++;
            PropagateActiveState(active);
        }
        // Hooks can be pending even if Active hasn't changed: a hook of another object may have moved this object to a new parent
        // before its own hooks had run.
        if (active)
            ForEachComponent(static component => component.RunCreate());
        ForEachComponent(static component => component.UpdateRunningState());
    }

    private void PropagateActiveState(bool active)
    {
        Active = active;
        for (var i = 0; i < _children.Count; i++)
            if (_children[i]._activeSelf && _children[i].Active != active)
                _children[i].PropagateActiveState(active);
    }

    /// <summary>Visits all components of this object and its descendants. Uses copies of the lists: hooks may change them.</summary>
    private void ForEachComponent(Action<Component> action)
    {
        if (_components.Count == 1)
            action(_components[0]);
        else if (_components.Count > 1)
        {
            var count = _components.Count;
            var components = System.Buffers.ArrayPool<Component>.Shared.Rent(count);
            _components.CopyTo(components);
            for (var i = 0; i < count; i++)
                action(components[i]);
            System.Buffers.ArrayPool<Component>.Shared.Return(components, clearArray: true);
        }
        if (_children.Count == 0)
            return;
        var childCount = _children.Count;
        var children = System.Buffers.ArrayPool<SceneObject>.Shared.Rent(childCount);
        _children.CopyTo(children);
        for (var i = 0; i < childCount; i++)
            children[i].ForEachComponent(action);
        System.Buffers.ArrayPool<SceneObject>.Shared.Return(children, clearArray: true);
    }

    // ---- destruction

    /// <summary>Destroys the object at the end of this frame. Until then it works as before.</summary>
    public void Destroy()
    {
        if (!IsDestroyed)
            GameLoop.ScheduleDestroy(this);
    }

    /// <summary>Destroys the object and all descendants immediately.</summary>
    public void DestroyNow()
    {
        if (IsDestroyed)
            return;
        if (Active)
        {
            _activeSelf = false;
            UpdateActiveState();
        }
        if (IsDestroyed)
            return; // a disable hook has already destroyed this object
        if (Parent is null)
            Scenes.RemoveRoot(this);
        else
            Parent._children.Remove(this);
        SceneTreeVersion++;
        Parent?.NotifyChildrenChanged();
        DestroyComponents();
    }

    private void DestroyComponents()
    {
        IsDestroyed = true;
        ForEachComponent(static component => component.RunDestroy());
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
