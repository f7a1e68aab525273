using Emberwatch.Engine;

namespace HVT;

/// <summary>A key that presses the button while nothing lies over its screen.</summary>
[Needs(typeof(Button))]
public sealed class PressedBy : Component
{
    private static int s_answered = -1; // one press of a key is for one button, whatever that opens or closes
    private static int s_typed = -2; // the key that ends a line is for that line

    public Key key = Key.Return;

    protected override void OnUpdate()
    {
        if (Math.Max(s_answered, s_typed) > Time.Frame)
            (s_answered, s_typed) = (-1, -2); // of another world, whose frames had a count of their own
        if (InputField.Focused is not null)
            s_typed = Time.Frame;
        if (!Input.Down(key) || Time.Frame - s_typed is 0 or 1 || s_answered == Time.Frame)
            return;
        if (UiManager.TopView is { } top && Object.GetInParents<UiView>() != top)
            return;
        s_answered = Time.Frame;
        Object.Get<Button>()!.Press();
    }
}
