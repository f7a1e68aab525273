using System.Diagnostics.CodeAnalysis;

namespace HVT;

/// <summary>Parents for views, toasts and pop-ups. Where none is set, the root itself is the parent.</summary>
[RequireComponent(typeof(Canvas))]
public sealed class UiRoot : Component
{
    private SceneObject? _safeArea, _toastMessage, _popup;

    [AllowNull]
    public SceneObject safeArea { get => _safeArea ?? Object; set => _safeArea = value; }

    [AllowNull]
    public SceneObject toastMessage { get => _toastMessage ?? Object; set => _toastMessage = value; }

    [AllowNull]
    public SceneObject popup { get => _popup ?? Object; set => _popup = value; }
}
