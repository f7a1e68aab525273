namespace HVT;

/// <summary>Keyboard shortcut for a button. Ignored while another window covers the button's view.</summary>
[RequireComponent(typeof(Button))]
public sealed class ButtonShortcut : Component
{
    public Key key = Key.Return;

    protected override void OnUpdate()
    {
        if (Keyboard.WasPressed(key, this) && !Pointer.AreClicksBlocked)
            Object.Get<Button>()!.Press();
    }
}
