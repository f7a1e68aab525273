namespace Emberwatch.Engine;

/// <summary>Keeps the rectangle as large as its content. When this component is disabled, the last size remains.</summary>
[Needs(typeof(UiRect))]
public sealed class SizeFitter : Component
{
    private bool _width, _height = true;

    public bool Width { get => _width; set { _width = value; Apply(); } }

    public bool Height { get => _height; set { _height = value; Apply(); } }

    internal override void OnEnableInternal() => Apply();

    internal override void OnDisableInternal() => Apply();

    private void Apply()
    {
        if (Object?.GetOrAdd<UiRect>() is not { } rect)
            return;
        rect.FittedDimensions = IsRunning ? (_width, _height) : default;
        rect.MarkLayoutDirty();
    }
}
