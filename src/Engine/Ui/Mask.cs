namespace Emberwatch.Engine;

/// <summary>Children show, and can be touched, only inside this rectangle.</summary>
[Needs(typeof(UiRect))]
public sealed class Mask : Component
{
    /// <summary>How far inside its edges it ends.</summary>
    public Borders Inset { get; set; }
}
