namespace HVT;

/// <summary>
/// Opens and closes views, which are identified by their class. Screens and pop-ups have separate stacks, which survive scene
/// changes. Each scene has a new instance, with the scene's UI root and queue of views.
/// </summary>
public sealed partial class UiManager : SingletonMono<UiManager>
{
    private const string s_uiRootPath = "UiRoot";
    private const string SceneRootPath = "SceneRoot";

    private static readonly Dictionary<string, UiView> s_views = [];
    private static readonly UiNavigation navi = new();
    private static readonly UiNavigation popupNavi = new();
    private static UiRoot? s_staticRoot;

    [FromTemplate] private UiRoot? _sceneRoot = null;

    /// <summary>Raised when a view opens or closes.</summary>
    public static event Action? onUiChanged;

    public static bool IsEmpty => navi.IsEmpty;

    public static bool IsPopupEmpty => popupNavi.IsEmpty;

    public static UiView? LastView => navi.lastView;

    /// <summary>The topmost open view; null if none covers the lobby or the battle.</summary>
    public static UiView? TopView => popupNavi.lastView ?? navi.lastView;

    /// <summary>Parent of the current scene's views.</summary>
    public static UiRoot SceneRoot => Instance._sceneRoot.IsAlive()
        ? Instance._sceneRoot
        : Instance._sceneRoot = Template.Create(SceneRootPath, Instance.Object).Get<UiRoot>()!;

    /// <summary>Parent of pop-ups, toasts and fades. Covers the scene's views and survives scene changes.</summary>
    public static UiRoot StaticRoot
    {
        get
        {
            if (s_staticRoot.IsAlive())
                return s_staticRoot;
            var root = Template.Create(s_uiRootPath);
            Scenes.Persist(root);
            return s_staticRoot = root.Get<UiRoot>()!;
        }
    }

    public static bool IsRegistered(string path) => s_views.ContainsKey(path);

    public static void Register(string path, UiView view) => s_views[path] = view;

    public static void UnRegister(string path) => s_views.Remove(path);

    /// <summary>Returns the only instance of a view. If it doesn't exist yet, creates it hidden.</summary>
    public static T Get<T>() where T : UiView
    {
        var path = UiView.GetPath(typeof(T));
        if (s_views.TryGetValue(path, out var existingView))
            return (T)existingView;
        var view = Scenes.Find<T>() ?? Create<T>(path);
        view.RegisterThisView();
        view.HideImmediate();
        return view;
    }

    /// <summary>
    /// Returns the view if it is open, else null. Never creates it. Useful after a request, when the player may have left
    /// the screen.
    /// </summary>
    public static T? GetIfOpen<T>() where T : UiView => s_views.GetValueOrDefault(UiView.GetPath(typeof(T))) is T { IsActive: true } view ? view : null;

    public static T Add<T>() where T : UiView
    {
        var view = Get<T>();
        Add(view);
        return view;
    }

    /// <summary>Opens a view above the current view. If its feature is locked, only tells the player when it unlocks.</summary>
    public static void Add(UiView view) => Push(view, navi.Add);

    /// <summary>Opens a view and hides the current view until the new view closes.</summary>
    public static T Change<T>() where T : UiView
    {
        var view = Get<T>();
        Push(view, navi.Change);
        return view;
    }

    /// <summary>Opens the view of a feature, or tells the player when the feature unlocks.</summary>
    public static void TryOpenUi<T>(EUnlockContent content) where T : UiView
    {
        if (UiServices.IsContentsUnlocked(content))
            Add<T>();
        else
            ToastMessageUtil.DoMessage_Locked(content);
    }

    /// <summary>Opens a pop-up above everything else.</summary>
    public static T AddPopup<T>() where T : Popup
    {
        var view = Popup.GetPopup<T>()
            ?? throw new InvalidOperationException($"The template \"{UiView.GetPath(typeof(T))}\" has no {typeof(T).Name}.");
        view.Object.SetParent(Popup.popupParent, keepWorldTransform: false);
        popupNavi.Add(view);
        onUiChanged?.Invoke();
        return view;
    }

    /// <summary>Shows a view without adding it to a stack, such as the lobby's bars.</summary>
    public static T Show<T>() where T : UiView
    {
        var view = Get<T>();
        view.Show();
        onUiChanged?.Invoke();
        return view;
    }

    /// <param name="onlyTargetView">If false, all views above it are closed too.</param>
    public static void Pop(UiView view, bool onlyTargetView)
    {
        if (view.State is EUiState.None or EUiState.Disappeared)
            GetInstanceOrNull()?.CancelQueuedView(view);
        (view is Popup ? popupNavi : navi).PopInternal(view, onlyTargetView);
        onUiChanged?.Invoke();
    }

    public static void Pop<T>() where T : UiView
    {
        Pop(Get<T>(), true);
        onUiChanged?.Invoke();
    }

    public static void Clear()
    {
        navi.Clear();
        while (popupNavi.lastView is Popup popup && popup.IsAlive())
            popup.Destroy(); // returns the pop-up to its pool
        popupNavi.Clear();
        onUiChanged?.Invoke();
    }

    /// <summary>
    /// Closes all views and destroys the persistent ones, such as pages and dialogs. They may belong to the previous
    /// player or be in the previous language.
    /// </summary>
    public static void ClearAll()
    {
        Clear();
        if (s_staticRoot.IsAlive())
            s_staticRoot.Object.DestroyNow();
    }

    private static void Push(UiView view, Action<UiView> addToStack)
    {
        if (view.UnlockContent != EUnlockContent.none && !UiServices.IsContentsUnlocked(view.UnlockContent))
        {
            ToastMessageUtil.DoMessage_Locked(view.UnlockContent);
            return;
        }
        addToStack(view);
        onUiChanged?.Invoke();
    }

    private static T Create<T>(string path) where T : UiView
    {
        var root = UiView.IsDontDestroyOnLoad(typeof(T)) ? StaticRoot : SceneRoot;
        return Template.Create(path, root.safeArea).Get<T>()
            ?? throw new InvalidOperationException($"The template \"{path}\" has no {typeof(T).Name}.");
    }
}
