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
/// Base class of all screens. Views can be shown and hidden at any time, even during an animation: the last call wins.
/// </summary>
[RequireComponent(typeof(UiRect))]
public abstract class UiView : Component
{
    private readonly ReentrancyGuard _clickGuard = new();
    private Coroutine? _refreshCoroutine;

    /// <summary>Animation for showing the view.</summary>
    public UiViewAnimation? Active;

    /// <summary>Animation for hiding the view.</summary>
    public UiViewAnimation? Deactive;

    public EUiState State { get; private set; }

    /// <summary>The stack that contains the view; null while it is closed.</summary>
    public UiNavigation? curNavi { get; internal set; }

    public event Action<EUiState>? stateChanged;

    public virtual bool IsActive => State is EUiState.Appearing or EUiState.Appeared;

    /// <summary>The feature that must be unlocked before the view can be opened.</summary>
    public virtual EUnlockContent UnlockContent => EUnlockContent.none;

    /// <summary>
    /// The object that the view currently displays, such as a mail or an item. Views that can't switch to another
    /// object use the default: the view itself.
    /// </summary>
    protected virtual object DisplayedObject => this;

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
    /// Creates a click handler for asynchronous work, such as a request. Ignores further clicks for the same object until the
    /// work has completed, and all clicks while the view closes.
    /// <para>The player may leave the view before the work has completed. Check <see cref="StillShows"/> before you close,
    /// scroll or refresh the view, but show rewards in any case.</para>
    /// </summary>
    /// <param name="subject">The object that the work applies to; by default, what the view displays.</param>
    public Action IgnoreRepeatedClicks(Func<Task> work, object? subject = null) => () =>
    {
        if (IsActive)
            _clickGuard.Run(work, subject ?? DisplayedObject);
    };

    public bool StillShows(object subject) => IsActive && Equals(DisplayedObject, subject);

    protected void CloseIfStillShows(object subject)
    {
        if (StillShows(subject))
            UiManager.Pop(this, true);
    }

    /// <summary>Calls the method immediately and then every second while the view is active, to update displayed times.</summary>
    protected void RefreshEverySecond(Action refresh)
    {
        StopCoroutine(_refreshCoroutine);
        _refreshCoroutine = StartCoroutine(EverySecond());

        IEnumerator EverySecond()
        {
            while (true)
            {
                refresh();
                yield return Wait.Seconds(1);
            }
        }
    }

    /// <summary>Subscribes to an event until the view is disabled. Call this in OnEnable().</summary>
    protected void Subscribe(UiEvent uiEvent, Action<object[]> handler) => UiEventManager<UiEvent>.Instance.Register(this, uiEvent, handler);

    protected override void OnDisable() => UiEventManager<UiEvent>.Instance.Unregister(this);

    /// <summary>Registers this instance with <see cref="UiManager"/>, unless another instance of the view is registered.</summary>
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
        if (type.GetCustomAttribute<ResourcePath>(inherit: false) is { } resourcePath)
            return resourcePath.Path;
        Log.Error("UiView", "Cannot find path with type: " + type.Name);
        return "";
    }

    public static bool IsDontDestroyOnLoad(Type type) => type.IsDefined(typeof(DontDestroyOnLoad), inherit: false);

    protected override void OnCreate() => RegisterThisView();

    protected override void OnDestroy()
    {
        // Not every scene change clears the stacks, and a destroyed view must not be shown again.
        curNavi?.Remove(this);
        UiManager.UnRegister(GetPath(GetType()));
        State = EUiState.Disappeared; // other code may be waiting for the view to close
    }

    private async Task ShowAsync()
    {
        if (IsActive)
            return;
        SetActiveView(true);
        ChangeState(EUiState.Appearing);
        OnShow();
        if (await PlayTransition(Active, EUiState.Appearing))
            ChangeState(EUiState.Appeared);
    }

    private async Task HideAsync()
    {
        if (State is EUiState.Disappearing or EUiState.Disappeared)
            return;
        ChangeState(EUiState.Disappearing);
        OnHide();
        if (!await PlayTransition(Deactive, EUiState.Disappearing))
            return;
        ChangeState(EUiState.Disappeared);
        SetActiveView(false);
    }

    /// <summary>Plays an animation to its end. Returns false if the view's state has changed in the meantime.</summary>
    private async Task<bool> PlayTransition(UiViewAnimation? animation, EUiState state)
    {
        if (animation.IsAlive())
            try
            {
                await animation.Play();
            }
            catch (OperationCanceledException)
            {
                // The scene changed during the animation. Complete the transition anyway, or the view stays half faded.
            }
        return this.IsAlive() && State == state;
    }
}
