namespace Vey.Engine;

/// <summary>Adds components to a scene object that persists across scenes.</summary>
public static class VeyComponentFactory
{
    private static SceneObject? s_plugin;

    public enum IfNotExist
    {
        AddNew = 0,
        ReturnNull = 1,
    }

    public static SceneObject Plugin
    {
        get
        {
            if (s_plugin is { IsDestroyed: false })
                return s_plugin;
            Scenes.Persist(s_plugin = new SceneObject("EngineVeyPlugin"));
            return s_plugin;
        }
    }

    public static T? GetComponent<T>(IfNotExist ifNotExist) where T : Component, new() =>
        Plugin.Get<T>() ?? (ifNotExist == IfNotExist.AddNew ? Plugin.Add<T>() : null);

    public static T AddComponent<T>() where T : Component, new() => Plugin.Add<T>();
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

    protected override void OnDestroy() => App.FocusChanged -= RaiseFocusChanged;

    private void RaiseFocusChanged(bool focus)
    {
        VeyLogger.Debug($"OnApplicationFocus: {focus}");
        OnApplicationFocusEvent?.Invoke(focus);
    }
}
