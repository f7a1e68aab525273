namespace Bramwick;

/// <summary>
/// Handles the back key while it is enabled. Only the most recently enabled BackButton receives the key, so that the
/// topmost window handles it.
/// </summary>
public class BackButton : Component
{
    private static readonly List<BackButton> _allButtons = [];

    /// <summary>Additional action for the back key, set by the template. Invoked after <see cref="OnBack"/>.</summary>
    public Action? onBack;

    public static int Count => _allButtons.Count;

    /// <summary>
    /// Sends the back key to the topmost window. Returns false if no window is open, so that the scene handles the key.
    /// </summary>
    public static bool Back()
    {
        if (_allButtons.Count == 0)
            return false;
        _allButtons[^1].DoBack();
        return true;
    }

    public static SceneObject? Peek() => _allButtons.Count == 0 ? null : _allButtons[^1].Object;

    /// <summary>Handles the back key. Plays a sound unless the action has already played one.</summary>
    public void DoBack()
    {
        var isHandled = this is not BackButton_DoNothing && Object.Get<UiView>() is not { IsActive: false };
        var previousSoundCount = UiSounds.PlayCount;
        OnBack();
        onBack?.Invoke();
        if (isHandled && UiSounds.PlayCount == previousSoundCount)
            UiSound.BackKey.Play();
    }

    protected virtual void OnBack() { }

    protected override void OnEnable() => _allButtons.Add(this);

    protected override void OnDisable() => _allButtons.Remove(this);
}

/// <summary>Currently unused.</summary>
public sealed class BackButton_Destroy : BackButton
{
    protected override void OnBack() => Object.Destroy();
}

/// <summary>Consumes the back key without doing anything.</summary>
public sealed class BackButton_DoNothing : BackButton;

/// <summary>Closes the view on the same object when the back key is pressed.</summary>
public sealed class BackButton_Hide : BackButton
{
    private UiView _view = null!;

    protected override void OnCreate() => _view = Object.Get<UiView>()!;

    protected override void OnBack() => UiManager.Pop(_view, true);
}

/// <summary>Deactivates its object when the back key is pressed.</summary>
public sealed class BackButton_SetActive : BackButton
{
    protected override void OnBack() => Object.SetActive(false);
}
