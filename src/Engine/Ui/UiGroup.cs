namespace Emberwatch.Engine;

/// <summary>Controls the opacity and interactivity of an object and its descendants.</summary>
public sealed class UiGroup : Component
{
    private bool _isInteractable = true;

    public float Alpha { get; set; } = 1;

    /// <summary>
    /// If false, pointer events reach the objects behind the group. If true, even a transparent group blocks them.
    /// </summary>
    public bool BlocksTouch { get; set; } = true;

    /// <summary>If false, all buttons and input fields in the group are disabled, but still block pointer events.</summary>
    public bool Interactable
    {
        get => _isInteractable;
        set
        {
            if (_isInteractable == value)
                return;
            _isInteractable = value;
            RefreshButtons();
        }
    }

    internal override void OnEnableInternal() => RefreshButtons();

    internal override void OnDisableInternal() => RefreshButtons();

    private void RefreshButtons()
    {
        if (Object is { Active: true })
            foreach (var button in Object.GetAllInChildren<Button>())
                button.Refresh();
    }

    internal static bool IsInteractable(SceneObject target)
    {
        for (var ancestor = target; ancestor is not null; ancestor = ancestor.Parent)
            if (ancestor.Get<UiGroup>() is { IsRunning: true, Interactable: false })
                return false;
        return true;
    }
}
