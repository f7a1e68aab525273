using System.Numerics;

namespace Bramwick.Core;

/// <summary>Loads assets by path, and creates and releases pooled objects.</summary>
public static class ResourceManager
{
    // Assets by path. A cached asset can't be loaded as another type. Missing assets are cached as null.
    private static readonly Dictionary<string, object?> _cahcedResources = [];

    /// <summary>
    /// Loads a <see cref="Template"/>, <see cref="SoundData"/>, <see cref="Sprite"/>, string or byte array. Returns
    /// null if the asset doesn't exist.
    /// </summary>
    public static T? LoadAsset<T>(string path, bool fromCache = true) where T : class
    {
        if (!fromCache)
            return Load<T>(path);
        // With hot reload, retry missing assets: the file may have been created in the meantime.
        if (!_cahcedResources.TryGetValue(path, out var asset) || (asset is null && Template.IsHotReloadEnabled))
            _cahcedResources[path] = asset = Load<T>(path);
        return asset as T;
    }

    /// <summary>Like <see cref="LoadAsset"/>, but fails if the path belongs to an asset of another type.</summary>
    public static Task<T?> LoadAssetAsync<T>(string path, bool fromCache = true) where T : class
    {
        var asset = LoadAsset<T>(path, fromCache);
        return asset is null && fromCache && _cahcedResources[path] is { } other
            ? Task.FromException<T?>(new InvalidCastException($"\"{path}\" is a {other.GetType().Name}, not a {typeof(T).Name}."))
            : Task.FromResult(asset);
    }

    public static Task LoadSceneAsync(string path) => Scenes.LoadAsync(path);

    /// <summary>The position is relative to the parent, if there is one.</summary>
    public static SceneObject Instantiate(string path, Vector2 position, SceneObject? parent = null) => parent is null
        ? PoolManager.Instance.PopGameObject(GetTemplate(path), position)
        : PoolManager.Instance.PopGameObject(GetTemplate(path), position, parent);

    public static SceneObject Instantiate(string path, SceneObject? parent = null) => Instantiate(GetTemplate(path), parent);

    /// <summary>The copy is only attached to the parent after its <c>OnEnable</c>, which can't access the parent.</summary>
    public static SceneObject Instantiate(Template original, SceneObject? parent = null) => AttachTo(PoolManager.Instance.PopGameObject(original), parent);

    /// <summary>Copies an object that was created from a template. The copy starts in the template's original state.</summary>
    public static SceneObject Instantiate(SceneObject original, SceneObject? parent = null) => AttachTo(PoolManager.Instance.PopGameObject(original), parent);

    public static T? Instantiate<T>(string path, SceneObject? parent = null) where T : class => Instantiate(path, parent).Get<T>();

    public static T? Instantiate<T>(T original, SceneObject? parent = null) where T : Component => Instantiate(original.Object, parent).Get<T>();

    public static async Task<SceneObject> InstantiateAsync(string path, SceneObject? parent = null, bool fromCache = true) =>
        Instantiate(await LoadAssetAsync<Template>(path, fromCache) ?? throw CreateMissingTemplateError(path), parent);

    public static void Destroy(SceneObject? obj) => PoolManager.Instance.Release(obj);

    /// <summary>Releases the object after a delay, unless it was released and reused in the meantime.</summary>
    public static void Destroy(SceneObject obj, float time, bool ignoreTimescale) => DelayedRelease.Add(obj, time, ignoreTimescale);

    public static void DestroyAfterTime(SceneObject obj, float time, bool ignoreTimescale = false) => Destroy(obj, time, ignoreTimescale);

    public static void ClearCache() => _cahcedResources.Clear();

    /// <summary>Adds an asset to the cache. Throws if the path is already in use.</summary>
    public static void Register(string key, object obj) => _cahcedResources.Add(key, obj);

    private static Template GetTemplate(string path) => LoadAsset<Template>(path) ?? throw CreateMissingTemplateError(path);

    private static ArgumentException CreateMissingTemplateError(string path) => new($"There is no template \"{path}\".");

    private static SceneObject AttachTo(SceneObject copy, SceneObject? parent)
    {
        if (parent is not null)
            copy.SetParent(parent, keepWorldTransform: false);
        return copy;
    }

    private static T? Load<T>(string path) where T : class
    {
        object? asset = typeof(T) switch
        {
            var type when type == typeof(Template) => Template.Find(path),
            var type when type == typeof(SoundData) => Assets.HasSound(path) ? Assets.GetSound(path) : null,
            var type when type == typeof(Sprite) => Assets.HasSprite(path) ? Assets.FindSprite(path) : null,
            var type when type == typeof(string) => Assets.HasFile(path) ? Assets.ReadText(path) : null,
            var type when type == typeof(byte[]) => Assets.HasFile(path) ? Assets.ReadBytes(path) : null,
            var type => throw new NotSupportedException($"{type.Name} is not an asset type."),
        };
        return (T?)asset;
    }
}
