namespace Emberwatch.Engine;

/// <summary>Keeps the rectangle as large as its content. When this component is disabled, the last size remains.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class SizeFitter : Component
{
    private bool _fitWidth, _fitHeight = true;

    public bool FitWidth { get => _fitWidth; set { _fitWidth = value; Apply(); } }

    public bool FitHeight { get => _fitHeight; set { _fitHeight = value; Apply(); } }

    internal override void OnEnableInternal() => Apply();

    internal override void OnDisableInternal() => Apply();

    private void Apply()
    {
        if (Object?.GetOrAdd<UiRect>() is not { } rect)
            return;
        rect.FittedDimensions = IsRunning ? (_fitWidth, _fitHeight) : default;
        rect.MarkLayoutDirty();
    }
}
