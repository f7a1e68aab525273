namespace HVT;

/// <summary>A key that presses the button while nothing lies over its screen.</summary>
[Needs(typeof(Button))]
public sealed class PressedBy : Component
{
    public Key key = Key.Return;

    protected override void OnUpdate()
    {
        if (Keyboard.Pressed(key, this) && !Pointer.Ignores)
            Object.Get<Button>()!.Press();
    }
}
