namespace Bramwick.Core;

/// <summary>
/// Base class of singleton components. If there is no instance yet, <see cref="Instance"/> searches the scene for one,
/// then creates one. The instance is destroyed with its scene unless it is persistent.
/// </summary>
public abstract class SingletonMono<T> : Component where T : SingletonMono<T>, new()
{
    private static T? _instance;

    /// <summary>Whether the object survives scene changes.</summary>
    [FromTemplate] protected bool _dontDestroyOnLoad;

    public static T Instance => _instance.IsAlive() ? _instance : FindOrCreate();

    /// <summary>Returns null if there is no instance yet. Never searches the scene or creates one.</summary>
    public static T? GetInstanceOrNull() => _instance.IsAlive() ? _instance : null;

    public static void CreateInstance(bool dontDestroyOnLoad)
    {
        if (_instance.IsAlive())
        {
            Log.Error(typeof(T).Name, "Already instance exist");
            return;
        }
        _instance = new SceneObject(typeof(T).Name).Add<T>();
        _instance._dontDestroyOnLoad = dontDestroyOnLoad;
        if (dontDestroyOnLoad)
            Scenes.Persist(_instance.Object);
    }

    protected virtual void OnAwake() { }

    protected sealed override void OnCreate()
    {
        if (_instance.IsAlive() && _instance != this)
        {
            Log.Error(typeof(T).Name, "Already instance exist");
            Object.Destroy();
            return;
        }
        _instance = (T)this;
        if (_dontDestroyOnLoad)
            Scenes.Persist(Object);
        OnAwake();
    }

    private static T FindOrCreate()
    {
        _instance = Scenes.Find<T>();
        if (_instance is null)
            CreateInstance(false);
        return _instance!;
    }
}
