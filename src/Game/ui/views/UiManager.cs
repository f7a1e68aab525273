namespace HVT;

/// <summary>
/// Finds, creates, stacks and closes the views of the game, each by its class. Screens and pop-ups have stacks of their
/// own; both outlive scenes. The manager object of a scene holds the scene's root and the queue of views to come.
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

    /// <summary>Something opened or closed.</summary>
    public static event Action? onUiChanged;

    public static bool IsEmpty => navi.IsEmpty;

    public static bool IsPopupEmpty => popupNavi.IsEmpty;

    public static UiView? LastView => navi.lastView;

    /// <summary>What was opened last and lies over all else; null when only the lobby itself or the fight is there.</summary>
    public static UiView? TopView => popupNavi.lastView ?? navi.lastView;

    /// <summary>Where the screens of this scene are.</summary>
    public static UiRoot SceneRoot => Instance._sceneRoot.Alive()
        ? Instance._sceneRoot
        : Instance._sceneRoot = Template.Create(SceneRootPath, Instance.Object).Get<UiRoot>()!;

    /// <summary>Over every scene: pop-ups, toasts, fades.</summary>
    public static UiRoot StaticRoot
    {
        get
        {
            if (s_staticRoot.Alive())
                return s_staticRoot;
            var root = Template.Create(s_uiRootPath);
            Scenes.Persist(root);
            return s_staticRoot = root.Get<UiRoot>()!;
        }
    }

    public static bool IsRegistered(string path) => s_views.ContainsKey(path);

    public static void Register(string path, UiView view) => s_views[path] = view;

    public static void UnRegister(string path) => s_views.Remove(path);

    /// <summary>The one live instance of a view. Met for the first time, it is hidden.</summary>
    public static T Get<T>() where T : UiView
    {
        var path = UiView.GetPath(typeof(T));
        if (s_views.TryGetValue(path, out var known))
            return (T)known;
        var view = Scenes.Find<T>() ?? Create<T>(path);
        view.RegisterThisView();
        view.HideImmediate();
        return view;
    }

    /// <summary>The view, if it is open. Makes none: whoever gets a late answer asks here for the screen that it concerns.</summary>
    public static T? Opened<T>() where T : UiView => s_views.GetValueOrDefault(UiView.GetPath(typeof(T))) is T { IsActive: true } view ? view : null;

    public static T Add<T>() where T : UiView
    {
        var view = Get<T>();
        Add(view);
        return view;
    }

    /// <summary>Opens a screen over the current one. A locked content only says when it opens.</summary>
    public static void Add(UiView view) => Push(view, navi.Add);

    /// <summary>Opens a screen in place of the current one, which comes back when it closes.</summary>
    public static T Change<T>() where T : UiView
    {
        var view = Get<T>();
        Push(view, navi.Change);
        return view;
    }

    /// <summary>Opens a screen of a content that may be locked; then it only says when that opens.</summary>
    public static void TryOpenUi<T>(EUnlockContent content) where T : UiView
    {
        if (UiServices.IsContentsUnlocked(content))
            Add<T>();
        else
            ToastMessageUtil.DoMessage_Locked(content);
    }

    /// <summary>A fresh pop-up over everything.</summary>
    public static T AddPopup<T>() where T : Popup
    {
        var view = Popup.GetPopup<T>()
            ?? throw new InvalidOperationException($"The template \"{UiView.GetPath(typeof(T))}\" holds no {typeof(T).Name}.");
        view.Object.SetParent(Popup.popupParent, keepWorld: false);
        popupNavi.Add(view);
        onUiChanged?.Invoke();
        return view;
    }

    /// <summary>Shows a view that belongs to no stack, such as the lobby's bars.</summary>
    public static T Show<T>() where T : UiView
    {
        var view = Get<T>();
        view.Show();
        onUiChanged?.Invoke();
        return view;
    }

    /// <param name="onlyTargetView">Off, everything above the view closes with it.</param>
    public static void Pop(UiView view, bool onlyTargetView)
    {
        if (view.State is EUiState.None or EUiState.Disappeared)
            GetInstanceOrNull()?.ForgetWaiting(view);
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
        while (popupNavi.lastView is Popup popup && popup.Alive())
            popup.Destroy(); // back into its pool
        popupNavi.Clear();
        onUiChanged?.Invoke();
    }

    /// <summary>
    /// Ends what outlives scenes too: sheets of the phone, pages, notices. They belong to whoever played until now, and
    /// speak the language in which they were built.
    /// </summary>
    public static void ClearAll()
    {
        Clear();
        if (s_staticRoot.Alive())
            s_staticRoot.Object.DestroyNow();
    }

    private static void Push(UiView view, Action<UiView> push)
    {
        if (view.UnlockContent != EUnlockContent.none && !UiServices.IsContentsUnlocked(view.UnlockContent))
        {
            ToastMessageUtil.DoMessage_Locked(view.UnlockContent);
            return;
        }
        push(view);
        onUiChanged?.Invoke();
    }

    private static T Create<T>(string path) where T : UiView
    {
        var root = UiView.IsDontDestroyOnLoad(typeof(T)) ? StaticRoot : SceneRoot;
        return Template.Create(path, root.safeArea).Get<T>()
            ?? throw new InvalidOperationException($"The template \"{path}\" holds no {typeof(T).Name}.");
    }
}
