namespace HVT;

/// <summary>Keeps a button pressed or hovered, for screenshots of that state.</summary>
public sealed class ButtonStatePreview : Component
{
    public bool IsHovered;

    protected override void OnStart()
    {
        var button = Object.Get<Button>()!;
        if (IsHovered)
            button.OnHoverChanged(true);
        else
            button.OnPointerDown(new PointerEvent());
    }
}
