using System.Numerics;

namespace Bramwick.Core;

/// <summary>Object pool for copies of a template, or of an object that was created from a template.</summary>
public sealed class GameObjectPool : Pool
{
    private readonly Stack<SceneObject> _poolStack = new();
    private readonly Func<SceneObject, SceneObject> _createCopy;

    /// <param name="root">Parent of the idle copies. Must stay at the origin, so that local and world positions match.</param>
    public GameObjectPool(Template original, SceneObject root, int count)
    {
        _createCopy = root => original.Create(root, active: false);
        Root = root;
        CreateItems(count);
    }

    /// <inheritdoc cref="GameObjectPool(Template, SceneObject, int)"/>
    public GameObjectPool(SceneObject original, SceneObject root, int count)
    {
        _createCopy = root => Template.Copy(original, root, active: false);
        Root = root;
        CreateItems(count);
    }

    public SceneObject Root { get; }

    /// <summary>Whether objects become children of <see cref="Root"/> again when they return to the pool.</summary>
    public bool ChangeParentOnPush { get; set; } = true;

    public void CreateItems(int count)
    {
        for (; count > 0; count--)
            PushItem(Create());
    }

    public SceneObject PopItem() => Use(GetIdleOrCreate());

    public SceneObject PopItem(Vector2 position)
    {
        var poolable = GetIdleOrCreate();
        poolable.Object.Position = position;
        return Use(poolable);
    }

    /// <summary>The position is relative to the parent.</summary>
    public SceneObject PopItem(Vector2 position, SceneObject parent)
    {
        var poolable = GetIdleOrCreate();
        poolable.Object.Position = position;
        poolable.Object.SetParent(parent, keepWorldTransform: false);
        return Use(poolable);
    }

    public void PushItem(SceneObject? go)
    {
        if (!go.IsAlive())
            return;
        if (!Root.IsAlive())
        {
            // Destroy the object. Its pool was destroyed with the scene, but the object was attached to a persistent parent.
            go.SetActive(false);
            go.Destroy();
            return;
        }
        if (ChangeParentOnPush)
            go.SetParent(Root, keepWorldTransform: false);
        if (go.TryGet<PoolableGameObject>(out var poolable))
        {
            poolable.Pool = null;
            poolable.IsUsing = false;
            go.SetActive(false);
            poolable.OnRelease();
        }
        InvalidateHandles(go);
        _poolStack.Push(go);
    }

    public void PushPoolable(PoolableGameObject poolable) => PushItem(poolable.Object);

    public override object Pop() => PopItem();

    public override void Push(object obj) => PushItem(obj as SceneObject);

    public override void Clear()
    {
        while (_poolStack.TryPop(out var go))
            go.DestroyNow();
    }

    /// <summary>
    /// Invalidates each <see cref="Handle{T}"/> to the object or its children, except children that have their own pool.
    /// </summary>
    private static void InvalidateHandles(SceneObject go)
    {
        go.IncrementGeneration();
        for (var i = 0; i < go.Children.Count; i++)
            if (!go.Children[i].TryGet<PoolableGameObject>(out _))
                InvalidateHandles(go.Children[i]);
    }

    private SceneObject Create()
    {
        var go = _createCopy(Root);
        go.GetOrAdd<PoolableGameObject>().TemplateScale = go.LocalScale;
        return go;
    }

    private PoolableGameObject GetIdleOrCreate()
    {
        while (_poolStack.TryPop(out var idleCopy))
            if (idleCopy.IsAlive() && Template.IsOutdated(idleCopy))
                idleCopy.DestroyNow();
            else if (idleCopy.IsAlive())
                return idleCopy.GetOrAdd<PoolableGameObject>();
        return Create().Get<PoolableGameObject>()!;
    }

    private SceneObject Use(PoolableGameObject poolable)
    {
        poolable.Pool = this;
        poolable.IsUsing = true;
        poolable.Object.LocalScale = poolable.TemplateScale;
        poolable.Object.SetActive(true);
        poolable.OnUse();
        return poolable.Object;
    }
}
