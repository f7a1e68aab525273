namespace Emberwatch.Engine;

/// <summary>
/// Loads scenes and keeps persistent objects. The old scene is destroyed completely, with all disable and destroy hooks,
/// before the new one is built.
/// </summary>
public static class Scenes
{
    private static readonly Dictionary<string, Action> s_sceneBuilders = [];
    private static readonly List<SceneObject> s_roots = [];
    private static readonly List<SceneObject> s_persistentRoots = [];

    /// <summary>Name of the loaded scene. Empty before the first one.</summary>
    public static string Current { get; private set; } = "";

    public static IReadOnlyList<SceneObject> Roots => s_roots;

    /// <summary>Raised when a new scene is complete and its create and enable hooks have run.</summary>
    public static event Action<string>? Loaded;

    public static void Register(string name, Action build) => s_sceneBuilders[name] = build;

    public static void Load(string name)
    {
        if (!s_sceneBuilders.TryGetValue(name, out var build))
        {
            Log.Error("Scenes", $"There is no scene \"{name}\".");
            return;
        }
        DestroyAll(s_roots);
        Current = name;
        build();
        Loaded?.Invoke(name);
    }

    /// <summary>Loads the scene in the next frame, so that the calling code can finish before the old scene is destroyed.</summary>
    public static async Task LoadAsync(string name)
    {
        await Async.NextFrame();
        Load(name);
    }

    /// <summary>Keeps an object alive when another scene is loaded. Makes it a root object.</summary>
    public static void Persist(SceneObject root)
    {
        if (root.Parent is not null)
            root.SetParent(null);
        if (s_roots.Remove(root))
            s_persistentRoots.Add(root);
    }

    /// <summary>Returns the first active component of this type, in the scene or on persistent objects.</summary>
    public static T? Find<T>() where T : class
    {
        foreach (var root in s_roots)
            if (root.GetInChildren<T>() is { } found)
                return found;
        foreach (var root in s_persistentRoots)
            if (root.GetInChildren<T>() is { } found)
                return found;
        return null;
    }

    internal static void AddRoot(SceneObject root) => s_roots.Add(root);

    internal static void RemoveRoot(SceneObject root)
    {
        if (!s_roots.Remove(root))
            s_persistentRoots.Remove(root);
    }

    internal static List<SceneObject> GetRootList(SceneObject root) => s_persistentRoots.Contains(root) ? s_persistentRoots : s_roots;

    internal static void Clear()
    {
        DestroyAll(s_roots);
        DestroyAll(s_persistentRoots);
        Current = "";
    }

    /// <summary>Destroys all objects. Repeats because destroy hooks may create new objects.</summary>
    private static void DestroyAll(List<SceneObject> roots)
    {
        for (var rounds = 0; roots.Count > 0 && rounds < 100; rounds++)
            foreach (var root in roots.ToArray())
                root.DestroyNow();
        roots.Clear();
    }
}
