namespace HVT;

/// <summary>
/// A part of a screen that opens and closes like a view, with the animator states "start" and "end", but isn't on a view
/// stack.
/// </summary>
public abstract class OutgameSimpleView : Component
{
    public Animator? anim;

    public EUiState State { get; private set; }

    public bool IsActive => State is EUiState.Appearing or EUiState.Appeared;

    protected virtual void OnShow() { }

    protected virtual void OnHide() { }

    public void Show() => ShowAsync().Forget();

    public void Hide() => HideAsync().Forget();

    public void ShowImmediate()
    {
        Object.SetActive(true);
        ChangeState(EUiState.Appeared);
    }

    public void HideImmediate()
    {
        Object.SetActive(false);
        ChangeState(EUiState.Disappeared);
    }

    public void ChangeState(EUiState state) => State = state;

    private async Task ShowAsync()
    {
        if (IsActive)
            return;
        Object.SetActive(true);
        ChangeState(EUiState.Appearing);
        OnShow();
        if (await PlayTransition("start", EUiState.Appearing))
            ChangeState(EUiState.Appeared);
    }

    private async Task HideAsync()
    {
        if (State is EUiState.Disappearing or EUiState.Disappeared)
            return;
        ChangeState(EUiState.Disappearing);
        OnHide();
        if (await PlayTransition("end", EUiState.Disappearing))
            HideImmediate();
    }

    private async Task<bool> PlayTransition(string animation, EUiState state)
    {
        if (anim.IsAlive())
        {
            anim.Play(animation);
            await Async.Delay(anim.StateLength);
        }
        return this.IsAlive() && State == state;
    }
}
