namespace HVT;

/// <summary>
/// Base class for parts of a screen that open and close with an animation. The animator needs the states "start" and "end".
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
