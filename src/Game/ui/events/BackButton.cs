namespace Bramwick;

/// <summary>
/// Answers the back key while it is switched on. Only the newest one is asked, so a window that opened over
/// another goes first.
/// </summary>
public class BackButton : Component
{
    private static readonly List<BackButton> _allButtons = [];

    /// <summary>Wired in the template, after the button's own way back.</summary>
    public Action? onBack;

    public static int Count => _allButtons.Count;

    /// <summary>False when nobody wants the key; then the scene itself decides.</summary>
    public static bool Back()
    {
        if (_allButtons.Count == 0)
            return false;
        _allButtons[^1].DoBack();
        return true;
    }

    public static SceneObject? Peek() => _allButtons.Count == 0 ? null : _allButtons[^1].Object;

    /// <summary>Windows are heard when they close; all else that the key does would be silent.</summary>
    public void DoBack()
    {
        var answers = this is not BackButton_DoNothing && Object.Get<UiView>() is not { IsActive: false };
        var heard = UiSounds.Count;
        OnBack();
        onBack?.Invoke();
        if (answers && UiSounds.Count == heard)
            UiSound.StepBack.Play();
    }

    protected virtual void OnBack() { }

    protected override void OnEnable() => _allButtons.Add(this);

    protected override void OnDisable() => _allButtons.Remove(this);
}

/// <summary>Nobody uses it yet.</summary>
public sealed class BackButton_Destroy : BackButton
{
    protected override void OnBack() => Object.Destroy();
}

/// <summary>Swallows the key.</summary>
public sealed class BackButton_DoNothing : BackButton;

/// <summary>Closes the view it sits on.</summary>
public sealed class BackButton_Hide : BackButton
{
    private UiView _view = null!;

    protected override void OnCreate() => _view = Object.Get<UiView>()!;

    protected override void OnBack() => UiManager.Pop(_view, true);
}

public sealed class BackButton_SetActive : BackButton
{
    protected override void OnBack() => Object.SetActive(false);
}
