namespace HVT;

/// <summary>Leaves a finger on its button, or the mouse over it, so that a picture shows that state.</summary>
public sealed class StillFinger : Component
{
    public bool Hovers;

    protected override void OnStart()
    {
        var button = Object.Get<Button>()!;
        if (Hovers)
            button.OnPointerHover(true);
        else
            button.OnPointerDown(new PointerEvent());
    }
}
