namespace Bramwick.Core;

/// <summary>
/// A component of which one exists: the copy that registered itself, else one found in the scene, else a new one.
/// It goes with its scene, unless its object is marked to stay.
/// </summary>
public abstract class SingletonMono<T> : Component where T : SingletonMono<T>, new()
{
    private static T? _instance;

    /// <summary>Set by the template: the object survives scene changes.</summary>
    [FromTemplate] protected bool _dontDestroyOnLoad;

    public static T Instance => _instance.Alive() ? _instance : FindOrCreate();

    /// <summary>Neither searches nor creates.</summary>
    public static T? GetInstanceOrNull() => _instance.Alive() ? _instance : null;

    public static void CreateInstance(bool dontDestroyOnLoad)
    {
        if (_instance.Alive())
        {
            Log.Error(typeof(T).Name, "Already instance exist");
            return;
        }
        // Its create hook registers it before Add returns.
        _instance = new SceneObject(typeof(T).Name).Add<T>();
        _instance._dontDestroyOnLoad = dontDestroyOnLoad;
        if (dontDestroyOnLoad)
            Scenes.Persist(_instance.Object);
    }

    protected virtual void OnAwake() { }

    protected sealed override void OnCreate()
    {
        if (_instance.Alive() && _instance != this)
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
