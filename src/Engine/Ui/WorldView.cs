using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Shows world visuals in the UI, for example a hero in a window. The visuals of all descendants are drawn at this object's
/// position and scale. The coordinates of the descendants are in world units.
/// </summary>
public sealed class WorldView : Graphic, IRenderRoot
{
    public float PixelsPerUnit { get; set; } = Camera.PixelsPerUnit;

    public WorldView() => Touchable = false;

    protected internal override void Draw(DrawList list, in Matrix3x2 transform)
    {
        // Convert world units to pixels in this object's local space: undo its transform, which the visuals' matrices include,
        // scale, then apply the transform again.
        if (!Matrix3x2.Invert(transform, out var inverse))
            return;
        var previousTint = list.Tint;
        list.Tint = previousTint * Color;
        Renderer.DrawDescendants(Object, list, inverse * Matrix3x2.CreateScale(PixelsPerUnit) * transform);
        list.Tint = previousTint;
    }
}
