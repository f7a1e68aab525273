using Emberwatch.Engine;

namespace HVT;

/// <summary>The places where views, toasts and pop-ups hang.</summary>
[Needs(typeof(Canvas))]
public sealed class UiRoot : Component
{
    public SceneObject safeArea = null!;
    public SceneObject toastMessage = null!;
    public SceneObject popup = null!;
}
