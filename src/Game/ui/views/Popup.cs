namespace HVT;

/// <summary>Base class of pop-ups: pooled views above everything else. By default, each button of a pop-up closes it.</summary>
public abstract class Popup : UiView
{
    private ButtonBase[] _popupButtons = [];
    private bool _isInUse;

    public static SceneObject popupParent => UiManager.StaticRoot.popup;

    /// <summary>Takes a pop-up from its pool, hidden and centered on the screen.</summary>
    public static Popup? GetPopup(string path)
    {
        var popup = ResourceManager.Instantiate<Popup>(path, popupParent);
        if (popup is null)
            return null;
        popup.Object.Position = Screen.Size / 2;
        popup.HideImmediate();
        popup._isInUse = true;
        return popup;
    }

    public static T? GetPopup<T>() where T : Popup => GetPopup(GetPath(typeof(T))) as T;

    public static void Release(Popup popup)
    {
        if (!popup._isInUse)
            return;
        popup._isInUse = false;
        ResourceManager.Destroy(popup.Object);
    }

    /// <summary>Closes the pop-up and returns it to its pool.</summary>
    public void Destroy()
    {
        if (IsActive)
            UiSound.WindowClose.Play();
        curNavi?.PopInternal(this, true);
        Release(this);
    }

    protected override void OnCreate()
    {
        RegisterThisView();
        stateChanged += state =>
        {
            if (state == EUiState.Disappeared) // UiManager can close pop-ups without Destroy(): return them to the pool
                Release(this);
        };
        _popupButtons = [.. Object.GetAllInChildren<ButtonBase>()];
        foreach (var button in _popupButtons)
            button.SetListener(Destroy);
    }
}
