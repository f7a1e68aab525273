namespace HVT;

/// <summary>A view that no one looks up by its class. Nobody uses it yet.</summary>
public class Panel : UiView
{
    protected override void OnCreate() { }
}

[ResourcePath("UI/Outgame/Canvas_Empty")]
public sealed class Canvas_Empty : UiView;
