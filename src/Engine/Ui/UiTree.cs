using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Draws UI objects from back to front, and finds the object at a point from front to back.</summary>
internal static class UiTree
{
    public static void Draw(SceneObject target, DrawList list)
    {
        if (!target.Active)
            return;
        var previousTint = list.Tint;
        Mask? mask = null;
        var isGrid = false;
        var components = target.Components;
        for (var i = 0; i < components.Count; i++)
            if (components[i] is UiGroup { IsRunning: true, Alpha: < 1 } group)
                list.Tint = previousTint.Fade(MathF.Max(0, group.Alpha));
            else if (components[i] is Grid)
                isGrid = true;
            else if (components[i] is Mask { IsRunning: true } found)
                mask = found;
        if (list.Tint.A > 0)
        {
            for (var i = 0; i < components.Count; i++)
                if (components[i] is Graphic { IsRunning: true } graphic)
                    Draw(graphic, list);
            if (mask is null || PushMask(mask, list))
                for (var i = 0; i < target.Children.Count; i++)
                    if (!isGrid || CanBeVisible(target.Children[i], list))
                        Draw(target.Children[i], list);
            if (mask is not null)
                list.PopClip();
        }
        list.Tint = previousTint;
    }

    /// <summary>
    /// Whether a grid cell may be on screen. Includes a margin of about the cell's size, because the content can extend beyond
    /// the cell.
    /// </summary>
    private static bool CanBeVisible(SceneObject cell, DrawList list) =>
        cell.Get<UiRect>() is not { } rect || rect.Local is var local && list.IsVisible(Vector2.Transform(local.Center, cell.WorldMatrix), local.Size.Length() * 1.5f);

    private static void Draw(Graphic graphic, DrawList list)
    {
        var previousMaterial = list.Material;
        list.Material = graphic.Material ?? previousMaterial;
        list.DrawSafely(graphic, static (it, list) => it.Draw(list, it.Object.WorldMatrix));
        list.Material = previousMaterial;
    }

    private static bool PushMask(Mask mask, DrawList list)
    {
        list.PushClip(mask.Object.Get<UiRect>()!.Local.Shrink(mask.Inset), mask.Object.WorldMatrix);
        return list.ClipRect.Width > 0 && list.ClipRect.Height > 0;
    }

    public static SceneObject? HitTest(SceneObject target, Vector2 point)
    {
        if (!target.Active)
            return null;
        var (isTouchable, isClipped) = (false, false);
        var components = target.Components;
        for (var i = 0; i < components.Count; i++)
            switch (components[i])
            {
                case UiGroup { IsRunning: true, BlocksTouch: false }:
                    return null;
                case Mask { IsRunning: true } mask:
                    isClipped = !ContainsPoint(target, point, mask.Inset);
                    break;
                case Graphic { IsRunning: true, Touchable: true }:
                case { IsRunning: true } other when other is IPointerTarget { CanReceivePointer: true }:
                    isTouchable = true;
                    break;
            }
        if (!isClipped)
            for (var i = target.Children.Count - 1; i >= 0; i--)
                if (HitTest(target.Children[i], point) is { } hit)
                    return hit;
        return isTouchable && ContainsPoint(target, point, default) ? target : null;
    }

    private static bool ContainsPoint(SceneObject target, Vector2 point, Borders inset) =>
        target.Get<UiRect>() is { } rect && Matrix3x2.Invert(target.WorldMatrix, out var inverse) && rect.Local.Shrink(inset).Contains(Vector2.Transform(point, inverse));
}
