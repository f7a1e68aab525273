using System.Diagnostics.CodeAnalysis;

namespace HVT;

/// <summary>Parent objects for views, toasts and pop-ups. Each defaults to the object that has this component.</summary>
[RequireComponent(typeof(Canvas))]
public sealed class UiRoot : Component
{
    private SceneObject? _safeArea, _toastParent, _popupParent;

    [AllowNull]
    public SceneObject safeArea { get => _safeArea ?? Object; set => _safeArea = value; }

    [AllowNull]
    public SceneObject toastMessage { get => _toastParent ?? Object; set => _toastParent = value; }

    [AllowNull]
    public SceneObject popup { get => _popupParent ?? Object; set => _popupParent = value; }
}
