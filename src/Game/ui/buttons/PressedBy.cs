using Emberwatch.Engine;

namespace HVT;

/// <summary>A key that presses the button while nothing lies over its screen.</summary>
[Needs(typeof(Button))]
public sealed class PressedBy : Component
{
    private static int s_answered = -1; // one press of a key is for one button, whatever that opens or closes

    public Key key = Key.Return;

    protected override void OnUpdate()
    {
        if (!Input.Down(key) || InputField.Focused is not null || s_answered == Time.Frame)
            return;
        if (UiManager.TopView is { } top && Object.GetInParents<UiView>() != top)
            return;
        s_answered = Time.Frame;
        Object.Get<Button>()!.Press();
    }
}
