using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Shows actors of the world inside a screen: everything drawable below this object appears at its place, between its
/// siblings, and moves and grows with it. Units of the world below it count from the object's own place.
/// </summary>
public sealed class WorldView : Graphic, IStage
{
    /// <summary>Pixels that a unit of the world takes.</summary>
    public float PixelsPerUnit { get; set; } = Camera.PixelsPerUnit;

    public WorldView() => Touchable = false;

    protected internal override void Draw(DrawList list, in Matrix3x2 place)
    {
        // Below this object one unit is one pixel; seen through the view it is one of the world.
        if (!Matrix3x2.Invert(place, out var own))
            return;
        var before = list.Tint;
        list.Tint = before * Color;
        Renderer.DrawBelow(Object, list, own * Matrix3x2.CreateScale(PixelsPerUnit) * place);
        list.Tint = before;
    }
}
