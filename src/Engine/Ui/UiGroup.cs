namespace Emberwatch.Engine;

/// <summary>Fades everything below together, and decides whether fingers reach it.</summary>
public sealed class UiGroup : Component
{
    private bool _interactable = true;

    public float Alpha { get; set; } = 1;

    /// <summary>Off, touches pass through to what lies behind. Fading alone does not let them.</summary>
    public bool BlocksTouch { get; set; } = true;

    /// <summary>Off, every button and field below is disabled, yet still stops touches.</summary>
    public bool Interactable
    {
        get => _interactable;
        set
        {
            if (_interactable == value)
                return;
            _interactable = value;
            TellButtons();
        }
    }

    internal override void Joined() => TellButtons();

    internal override void Left() => TellButtons();

    private void TellButtons()
    {
        if (Object is { Active: true })
            foreach (var button in Object.GetAllInChildren<Button>())
                button.Refresh();
    }

    internal static bool LetsUse(SceneObject it)
    {
        for (var at = it; at is not null; at = at.Parent)
            if (at.Get<UiGroup>() is { Running: true, Interactable: false })
                return false;
        return true;
    }
}
