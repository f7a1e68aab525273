using System.Collections;
using System.Reflection;

namespace HVT;

public enum EUiState
{
    None = 0,
    Appearing = 1,
    Appeared = 2,
    Disappearing = 3,
    Disappeared = 4,
}

/// <summary>
/// The base of every screen. Showing and hiding begin inside the call and end when the animation has;
/// whichever was asked for last wins.
/// </summary>
[Needs(typeof(UiRect))]
public abstract class UiView : Component
{
    private readonly OneAtATime _taps = new();
    private Routine? _clock;

    /// <summary>Played while showing.</summary>
    public UiViewAnimation? Active;

    /// <summary>Played while hiding.</summary>
    public UiViewAnimation? Deactive;

    public EUiState State { get; private set; }

    /// <summary>The stack that holds the view now.</summary>
    public UiNavigation? curNavi { get; internal set; }

    public event Action<EUiState>? stateChanged;

    public virtual bool IsActive => State is EUiState.Appearing or EUiState.Appeared;

    /// <summary>What has to be unlocked before the view opens.</summary>
    public virtual EUnlockContent UnlockContent => EUnlockContent.none;

    /// <summary>What the player looks at here, where that changes: a letter, a piece of gear, a trail.</summary>
    protected virtual object Shown => this;

    public virtual void OnShow() { }

    public virtual void OnHide() { }

    public void Show() => ShowAsync().Forget();

    public void Hide() => HideAsync().Forget();

    public void ShowImmediate()
    {
        SetActiveView(true);
        ChangeState(EUiState.Appeared);
    }

    public void HideImmediate()
    {
        SetActiveView(false);
        ChangeState(EUiState.Disappeared);
    }

    public void SetActiveView(bool active) => Object.SetActive(active);

    public void ChangeState(EUiState state)
    {
        if (State == state)
            return;
        State = state;
        stateChanged?.Invoke(state);
    }

    /// <summary>
    /// What a button does. A second tap for the same thing counts for nothing until the first one's work has ended, and so
    /// does any tap while the view closes.
    /// <para>The player may be elsewhere when the answer comes. What he won is shown to him wherever he is; the view closes,
    /// scrolls or is drawn anew only while it <see cref="StillShows"/> what he asked for.</para>
    /// </summary>
    /// <param name="about">The thing; left out, it is what the view shows.</param>
    public Action Once(Func<Task> work, object? about = null) => () =>
    {
        if (IsActive)
            _taps.Run(work, about ?? Shown);
    };

    public bool StillShows(object asked) => IsActive && Equals(Shown, asked);

    protected void CloseIfStillShows(object asked)
    {
        if (StillShows(asked))
            UiManager.Pop(this, true);
    }

    /// <summary>For what time changes: now, and once a second for as long as the view can be seen.</summary>
    protected void KeepUp(Action refresh)
    {
        StopRoutine(_clock);
        _clock = StartRoutine(EverySecond());

        IEnumerator EverySecond()
        {
            while (true)
            {
                refresh();
                yield return Wait.Seconds(1);
            }
        }
    }

    /// <summary>Called when the view is enabled; <see cref="OnDisable"/> ends it.</summary>
    protected void Hear(UiEvent what, Action<object[]> heard) => UiEventManager<UiEvent>.Instance.Register(this, what, heard);

    protected override void OnDisable() => UiEventManager<UiEvent>.Instance.Unregister(this);

    /// <summary>The first instance of a path is the one that the screen manager finds.</summary>
    public bool RegisterThisView()
    {
        var path = GetPath(GetType());
        if (UiManager.IsRegistered(path))
            return false;
        UiManager.Register(path, this);
        return true;
    }

    public static string GetPath(Type type)
    {
        if (type.GetCustomAttribute<ResourcePath>(inherit: false) is { } found)
            return found.Path;
        Log.Error("UiView", "Cannot find path with type: " + type.Name);
        return "";
    }

    public static bool IsDontDestroyOnLoad(Type type) => type.IsDefined(typeof(DontDestroyOnLoad), inherit: false);

    protected override void OnCreate() => RegisterThisView();

    protected override void OnDestroy()
    {
        // Some scene changes don't clear the stacks; a view that is gone must not come up again.
        curNavi?.Forget(this);
        UiManager.UnRegister(GetPath(GetType()));
        State = EUiState.Disappeared; // for those who still wait for an answer
    }

    private async Task ShowAsync()
    {
        if (IsActive)
            return;
        SetActiveView(true);
        ChangeState(EUiState.Appearing);
        OnShow();
        if (await Stays(Active, EUiState.Appearing))
            ChangeState(EUiState.Appeared);
    }

    private async Task HideAsync()
    {
        if (State is EUiState.Disappearing or EUiState.Disappeared)
            return;
        ChangeState(EUiState.Disappearing);
        OnHide();
        if (!await Stays(Deactive, EUiState.Disappearing))
            return;
        ChangeState(EUiState.Disappeared);
        SetActiveView(false);
    }

    /// <summary>Plays to the end. False when something else happened to the view meanwhile.</summary>
    private async Task<bool> Stays(UiViewAnimation? animation, EUiState state)
    {
        if (animation.Alive())
            try
            {
                await animation.Play();
            }
            catch (OperationCanceledException)
            {
                // The scene changed: the view still has to arrive, or it stays on the screen half faded.
            }
        return this.Alive() && State == state;
    }
}
