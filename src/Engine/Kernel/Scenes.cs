namespace Emberwatch.Engine;

/// <summary>
/// The scene on show and what outlives it. Scenes replace each other whole: every disable and destroy
/// hook of the old one has run before the first create hook of the new one.
/// </summary>
public static class Scenes
{
    private static readonly Dictionary<string, Action> s_builders = [];
    private static readonly List<SceneObject> s_roots = [];
    private static readonly List<SceneObject> s_persistent = [];

    /// <summary>Name of the scene on show, empty before the first.</summary>
    public static string Current { get; private set; } = "";

    public static IReadOnlyList<SceneObject> Roots => s_roots;

    /// <summary>Raised when the objects of a new scene stand and their create and enable hooks have run.</summary>
    public static event Action<string>? Loaded;

    /// <summary>Says how to build a scene.</summary>
    public static void Register(string name, Action build) => s_builders[name] = build;

    public static void Load(string name)
    {
        if (!s_builders.TryGetValue(name, out var build))
        {
            Log.Error("Scenes", $"There is no scene \"{name}\".");
            return;
        }
        DestroyAll(s_roots);
        Current = name;
        build();
        Loaded?.Invoke(name);
    }

    /// <summary>Loads between two frames, so that whoever asks can finish in peace.</summary>
    public static async Task LoadAsync(string name)
    {
        await Async.NextFrame();
        Load(name);
    }

    /// <summary>Lets a root object live on when scenes change.</summary>
    public static void Persist(SceneObject root)
    {
        if (root.Parent is not null)
            root.SetParent(null);
        if (s_roots.Remove(root))
            s_persistent.Add(root);
    }

    /// <summary>First active component of this kind, in the scene or among what persists.</summary>
    public static T? Find<T>() where T : class
    {
        foreach (var root in s_roots)
            if (root.GetInChildren<T>() is { } found)
                return found;
        foreach (var root in s_persistent)
            if (root.GetInChildren<T>() is { } found)
                return found;
        return null;
    }

    internal static void AddRoot(SceneObject it) => s_roots.Add(it);

    internal static void RemoveRoot(SceneObject it)
    {
        if (!s_roots.Remove(it))
            s_persistent.Remove(it);
    }

    internal static List<SceneObject> RootsOf(SceneObject it) => s_persistent.Contains(it) ? s_persistent : s_roots;

    internal static void Clear()
    {
        DestroyAll(s_roots);
        DestroyAll(s_persistent);
        Current = "";
    }

    /// <summary>A destroy hook may make new objects; they belong to the old scene and go as well.</summary>
    private static void DestroyAll(List<SceneObject> roots)
    {
        for (var rounds = 0; roots.Count > 0 && rounds < 100; rounds++)
            foreach (var root in roots.ToArray())
                root.DestroyNow();
        roots.Clear();
    }
}
