namespace HVT;

/// <summary>Shows or hides the lobby's top bar while a view is open, and restores it when the view closes.</summary>
public sealed class UiDependentViewController : Component
{
    public bool top;

    private UiView _view = null!;
    private bool _prevTop;

    protected override void OnCreate()
    {
        _view = Object.Get<UiView>()!;
        _view.stateChanged += _ => OnStateChanged(_view);
    }

    public void OnStateChanged(UiView view)
    {
        if (view.State is not (EUiState.Appearing or EUiState.Disappearing) || UiServices.GetTopBar() is not { } bar)
            return;
        if (view.State == EUiState.Appearing)
            _prevTop = bar.IsActive;
        if (view.State == EUiState.Appearing ? top : _prevTop)
            bar.Show();
        else
            bar.Hide();
    }
}
