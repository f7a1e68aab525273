namespace Emberwatch.Engine;

/// <summary>Keeps the rectangle as large as its content. When this component is disabled, the last size remains.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class SizeFitter : Component
{
    private bool _fitWidth, _fitHeight = true;

    public bool FitWidth { get => _fitWidth; set { _fitWidth = value; UpdateFittedDimensions(); } }

    public bool FitHeight { get => _fitHeight; set { _fitHeight = value; UpdateFittedDimensions(); } }

    internal override void OnEnableInternal() => UpdateFittedDimensions();

    internal override void OnDisableInternal() => UpdateFittedDimensions();

    private void UpdateFittedDimensions()
    {
        if (Object?.GetOrAdd<UiRect>() is not { } rect)
            return;
        rect.FittedDimensions = IsRunning ? (_fitWidth, _fitHeight) : default;
        rect.MarkLayoutDirty();
    }
}
