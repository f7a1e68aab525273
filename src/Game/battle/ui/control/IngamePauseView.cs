namespace HVT;

/// <summary>Stops the battle while the view on the same object is open.</summary>
public sealed class IngamePauseView : Component
{
    private UiView _view = null!;

    protected override void OnCreate()
    {
        _view = Object.Get<UiView>()!;
        _view.stateChanged += _ => OnStateChanged(_view);
    }

    public void OnStateChanged(UiView view)
    {
        if (Scenes.Current != IngameScene.Name || IngameManager.GetInstanceOrNull() is not { } manager)
            return;
        if (view.State == EUiState.Appearing)
            manager.Pause(view);
        else if (view.State == EUiState.Disappearing)
            manager.UnPause(view);
    }
}
