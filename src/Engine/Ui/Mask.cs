namespace Emberwatch.Engine;

/// <summary>Clips the children of an object to its rectangle, for drawing and for pointer events.</summary>
[RequireComponent(typeof(UiRect))]
public sealed class Mask : Component
{
    /// <summary>Distance from the edges of the rectangle to the clipping area.</summary>
    public Borders Inset { get; set; }
}
