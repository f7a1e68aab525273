namespace Emberwatch.Engine;

/// <summary>Keeps its rectangle as large as its content. Switched off, the size stays as it is.</summary>
[Needs(typeof(UiRect))]
public sealed class SizeFitter : Component
{
    private bool _width, _height = true;

    public bool Width { get => _width; set { _width = value; Apply(); } }

    public bool Height { get => _height; set { _height = value; Apply(); } }

    internal override void Joined() => Apply();

    internal override void Left() => Apply();

    private void Apply()
    {
        if (Object?.GetOrAdd<UiRect>() is not { } rect)
            return;
        rect.Fit = Running ? (_width, _height) : default;
        rect.MarkContent();
    }
}
