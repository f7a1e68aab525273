namespace HVT;

/// <summary>A view that isn't registered with <see cref="UiManager"/>. Currently unused.</summary>
public class Panel : UiView
{
    protected override void OnCreate() { }
}

[ResourcePath("UI/Outgame/Canvas_Empty")]
public sealed class Canvas_Empty : UiView;
