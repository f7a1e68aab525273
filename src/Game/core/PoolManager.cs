/*
 * Keeps pools in one dictionary and creates each on first request. Paths are resolved to their
 * template first, so requests by path and by template share a pool. Scene objects return through
 * the link in their PoolableGameObject, not through the dictionary, while plain class instances
 * are matched by their runtime type.
 */
using System.Numerics;

namespace Bramwick.Core;

/// <summary>The object pools of the current scene, used by <see cref="ResourceManager"/>.</summary>
public sealed class PoolManager : SingletonMono<PoolManager>
{
    /// <summary>Pools by what their objects are created from: a template, an object to clone, or a class.</summary>
    private readonly Dictionary<object, Pool> _allPools = [];

    public GameObjectPool GetOrCreateGameObjectPool(Template original)
    {
        // A new pool starts with one idle copy. The cast below holds because template keys are
        // only ever added here, with this pool type.
        if (!_allPools.TryGetValue(original, out var pool))
            _allPools.Add(original, pool = new GameObjectPool(original, CreateRoot(original.Path), 1));
        return (GameObjectPool)pool;
    }

    public GameObjectPool GetOrCreateGameObjectPool(SceneObject original)
    {
        if (!_allPools.TryGetValue(original, out var pool))
            _allPools.Add(original, pool = new GameObjectPool(original, CreateRoot(original.Name), 1));
        return (GameObjectPool)pool;
    }

    public GameObjectPool GetOrCreateGameObjectPoolByPath(string path) => GetOrCreateGameObjectPool(
        ResourceManager.LoadAsset<Template>(path) ?? throw new ArgumentException($"There is no template \"{path}\".", nameof(path)));

    public SceneObject PopGameObject(string path) => GetOrCreateGameObjectPoolByPath(path).PopItem();

    public SceneObject PopGameObject(string path, Vector2 position) => GetOrCreateGameObjectPoolByPath(path).PopItem(position);

    public SceneObject PopGameObject(Template original) => GetOrCreateGameObjectPool(original).PopItem();

    public SceneObject PopGameObject(Template original, Vector2 position) => GetOrCreateGameObjectPool(original).PopItem(position);

    public SceneObject PopGameObject(Template original, Vector2 position, SceneObject parent) => GetOrCreateGameObjectPool(original).PopItem(position, parent);

    public SceneObject PopGameObject(SceneObject original) => GetOrCreateGameObjectPool(original).PopItem();

    public TComponent? Get<TComponent>(string path) where TComponent : class => PopGameObject(path).Get<TComponent>();

    public TComponent? Get<TComponent>(TComponent original) where TComponent : Component => PopGameObject(original.Object).Get<TComponent>();

    public void Release(SceneObject? go)
    {
        if (!go.IsAlive())
            return;
        // The first release pushes the object to its pool, which clears the link; releasing it
        // again while idle destroys it. Objects without the component didn't come from a pool.
        if (go.TryGet<PoolableGameObject>(out var poolable))
            poolable.Release();
        else
            go.Destroy();
    }

    public void Release<TComponent>(TComponent? component) where TComponent : Component
    {
        if (component.IsAlive())
            Release(component.Object);
    }

    public TClass GetClass<TClass>() where TClass : class, new()
    {
        // Uses the same key as GetOrCreateClassPool, so an instance released under its runtime
        // type is found here again.
        if (!_allPools.TryGetValue(typeof(TClass), out var pool))
            _allPools.Add(typeof(TClass), pool = new ClassPool<TClass>());
        return ((ClassPool<TClass>)pool).PopItem();
    }

    /// <summary>
    /// Returns the object to the pool of its runtime type, which may be a subclass of <typeparamref name="TClass"/>.
    /// </summary>
    public void ReleaseClass<TClass>(TClass instance) where TClass : class => GetOrCreateClassPool(instance.GetType()).Push(instance);

    public Pool GetOrCreateClassPool(Type classType)
    {
        // The type is known only at run time, so the pool is built by reflection: for a class Foo
        // it is the ClassPool<Foo> that GetClass<Foo> casts to.
        if (!_allPools.TryGetValue(classType, out var pool))
            _allPools.Add(classType, pool = (Pool)Activator.CreateInstance(typeof(ClassPool<>).MakeGenericType(classType))!);
        return pool;
    }

    /// <summary>
    /// Only looks up and never creates a pool. A path finds nothing, because the keys are
    /// templates, scene objects and types.
    /// </summary>
    public Pool? GetPoolOrNull(object key) => _allPools.GetValueOrDefault(key);

    public void Clear()
    {
        // Idle objects go first, then the roots. Forgetting the pools makes the next request build
        // one with a new root. An object still in use elsewhere keeps its old pool, which destroys
        // it on return once the root is gone.
        foreach (var pool in _allPools.Values)
            pool.Clear();
        Object.DestroyAllChildren();
        _allPools.Clear();
    }

    private SceneObject CreateRoot(string name) => new(name + "_Root", Object);
}
