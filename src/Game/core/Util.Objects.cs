using System.Numerics;

namespace Bramwick.Core;

public static partial class Util
{
    /// <summary>Sets the layer of the object and all its descendants.</summary>
    public static void SetLayer(this SceneObject obj, string layerName) => SetLayer(obj, Layers.GetIndex(layerName));

    /// <summary>Destroys all children at the end of the frame.</summary>
    public static void DestroyAllChildren(this SceneObject obj)
    {
        for (var i = 0; i < obj.Children.Count; i++)
            obj.Children[i].Destroy();
    }

    /// <summary>Touching edges don't count as an overlap.</summary>
    public static bool Overlaps(this UiRect rect, UiRect other) => rect.GetWorldRect().Overlaps(other.GetWorldRect());

    public static Rect GetWorldRect(this UiRect rect) => rect.WorldRect;

    /// <summary>Mirrors the object so that it faces left or right.</summary>
    public static void SetFlipX(this SceneObject obj, Vector2 dir)
    {
        var scale = obj.LocalScale;
        if (dir.X >= 0f != scale.X >= 0f)
            obj.LocalScale = scale with { X = dir.X < 0f ? -MathF.Abs(scale.X) : MathF.Abs(scale.X) };
    }

    /// <summary>
    /// Rotates the object toward a direction. If it points left, also mirrors the object, so that it isn't upside down.
    /// </summary>
    public static void SetRotationWithFlip(this SceneObject obj, Vector2 dir)
    {
        var angle = SignedAngle(dir);
        if (dir.X < 0f)
            angle += angle > 0f ? -180f : 180f;
        obj.LocalRotation = angle;
        var scale = obj.LocalScale;
        obj.LocalScale = scale with { X = dir.X < 0f ? -MathF.Abs(scale.X) : MathF.Abs(scale.X) };
    }

    private static void SetLayer(SceneObject obj, int layer)
    {
        obj.Layer = layer;
        for (var i = 0; i < obj.Children.Count; i++)
            SetLayer(obj.Children[i], layer);
    }
}
