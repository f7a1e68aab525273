/*
 * Holds one scene object, created on first use, to which modules attach their components so that
 * these survive a change of scene. VeyComponent is such a component: its static event finds or
 * creates the instance through the factory and passes on the engine's focus changes.
 */
namespace Vey.Engine;

/// <summary>Adds components to a scene object that persists across scenes.</summary>
public static class VeyComponentFactory
{
    private static SceneObject? s_persistentObject;

    public enum IfNotExist
    {
        AddNew = 0,
        ReturnNull = 1,
    }

    public static SceneObject PersistentObject
    {
        get
        {
            // A destroyed object is replaced by a new one without the old components, so read this
            // property each time instead of keeping its value.
            if (s_persistentObject is { IsDestroyed: false })
                return s_persistentObject;
            Scenes.Persist(s_persistentObject = new SceneObject("EngineVeyPlugin"));
            return s_persistentObject;
        }
    }

    /// <summary>
    /// Null is possible only with ReturnNull. Even then, the persistent object itself is created if
    /// it is missing.
    /// </summary>
    public static T? GetComponent<T>(IfNotExist ifNotExist) where T : Component, new() =>
        PersistentObject.Get<T>() ?? (ifNotExist == IfNotExist.AddNew ? PersistentObject.Add<T>() : null);

    /// <summary>
    /// Unlike GetComponent, this doesn't look for an existing component first.
    /// </summary>
    public static T AddComponent<T>() where T : Component, new() => PersistentObject.Add<T>();
}

/// <summary>Reports when the game window gains or loses focus. Currently unused.</summary>
public sealed class VeyComponent : Component
{
    public event Action<bool>? OnApplicationFocusEvent;

    public static event Action<bool> OnAppFocusEvent
    {
        add => Instance.OnApplicationFocusEvent += value;
        remove => Instance.OnApplicationFocusEvent -= value;
    }

    private static VeyComponent Instance => VeyComponentFactory.GetComponent<VeyComponent>(VeyComponentFactory.IfNotExist.AddNew)!;

    protected override void OnCreate() => App.FocusChanged += RaiseFocusChanged;

    /// <summary>
    /// App.FocusChanged would otherwise keep calling the component after its destruction.
    /// </summary>
    protected override void OnDestroy() => App.FocusChanged -= RaiseFocusChanged;

    private void RaiseFocusChanged(bool hasFocus)
    {
        VeyLogger.Debug($"OnApplicationFocus: {hasFocus}");
        OnApplicationFocusEvent?.Invoke(hasFocus);
    }
}
