using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Draws UI objects from back to front, and finds the object at a point from front to back.</summary>
internal static class UiTree
{
    public static void Draw(SceneObject it, DrawList list)
    {
        if (!it.Active)
            return;
        var before = list.Tint;
        Mask? mask = null;
        var isGrid = false;
        var components = it.Components;
        for (var i = 0; i < components.Count; i++)
            if (components[i] is UiGroup { Running: true, Alpha: < 1 } group)
                list.Tint = before.Fade(MathF.Max(0, group.Alpha));
            else if (components[i] is Grid)
                isGrid = true;
            else if (components[i] is Mask { Running: true } found)
                mask = found;
        if (list.Tint.A > 0)
        {
            for (var i = 0; i < components.Count; i++)
                if (components[i] is Graphic { Running: true } graphic)
                    Draw(graphic, list);
            if (mask is null || Clip(mask, list))
                for (var i = 0; i < it.Children.Count; i++)
                    if (!isGrid || CanShow(it.Children[i], list))
                        Draw(it.Children[i], list);
            if (mask is not null)
                list.PopClip();
        }
        list.Tint = before;
    }

    /// <summary>Whether a cell of a grid can be visible. Its content may extend beyond it by about the cell's size.</summary>
    private static bool CanShow(SceneObject cell, DrawList list) =>
        cell.Get<UiRect>() is not { } rect || rect.Local is var local && list.Sees(Vector2.Transform(local.Center, cell.World), local.Size.Length() * 1.5f);

    private static void Draw(Graphic graphic, DrawList list)
    {
        var before = list.Material;
        list.Material = graphic.Material ?? before;
        list.Let(graphic, static (it, list) => it.Draw(list, it.Object.World));
        list.Material = before;
    }

    private static bool Clip(Mask mask, DrawList list)
    {
        list.PushClip(mask.Object.Get<UiRect>()!.Local.Shrink(mask.Inset), mask.Object.World);
        return list.Clip.Width > 0 && list.Clip.Height > 0;
    }

    public static SceneObject? HitTest(SceneObject it, Vector2 point)
    {
        if (!it.Active)
            return null;
        var (touchable, masked) = (false, false);
        var components = it.Components;
        for (var i = 0; i < components.Count; i++)
            switch (components[i])
            {
                case UiGroup { Running: true, BlocksTouch: false }:
                    return null;
                case Mask { Running: true } mask:
                    masked = !Inside(it, point, mask.Inset);
                    break;
                case Graphic { Running: true, Touchable: true }:
                case { Running: true } other when other is IPointerTarget { WantsTouch: true }:
                    touchable = true;
                    break;
            }
        if (!masked)
            for (var i = it.Children.Count - 1; i >= 0; i--)
                if (HitTest(it.Children[i], point) is { } hit)
                    return hit;
        return touchable && Inside(it, point, default) ? it : null;
    }

    private static bool Inside(SceneObject it, Vector2 point, Borders inset) =>
        it.Get<UiRect>() is { } rect && Matrix3x2.Invert(it.World, out var back) && rect.Local.Shrink(inset).Contains(Vector2.Transform(point, back));
}
