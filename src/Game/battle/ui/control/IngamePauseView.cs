namespace HVT;

/// <summary>Pauses the battle while the view on the same object is open (without a view: while the object is active).</summary>
public sealed class IngamePauseView : Component
{
    private UiView? _view;

    private Component PauseSource => (Component?)_view ?? this;

    protected override void OnCreate()
    {
        _view = Object.Get<UiView>();
        if (_view is { } view)
            view.stateChanged += _ => OnStateChanged(view);
    }

    protected override void OnEnable()
    {
        if (_view is null or { IsActive: true })
            Stop(PauseSource);
    }

    /// <summary>Resumes the battle, even if the view wasn't closed but destroyed together with its scene.</summary>
    protected override void OnDisable() => Resume(PauseSource);

    public void OnStateChanged(UiView view)
    {
        if (view.State == EUiState.Appearing)
            Stop(view);
        else if (view.State == EUiState.Disappearing)
            Resume(view);
    }

    private static void Stop(Component source)
    {
        if (Scenes.Current == IngameScene.Name)
            IngameManager.GetInstanceOrNull()?.Pause(source);
    }

    private static void Resume(Component source)
    {
        if (Scenes.Current == IngameScene.Name)
            IngameManager.GetInstanceOrNull()?.UnPause(source);
    }
}
