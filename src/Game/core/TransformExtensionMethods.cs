using System.Numerics;

namespace Bramwick.Core;

/// <summary>Work on an object's place and children.</summary>
public static class TransformExtensionMethods
{
    public static void LookAt2D(this SceneObject obj, Vector2 direction) => obj.Rotation = Util.SignedAngle(direction);

    public static SceneObject? GetChildByName(this SceneObject obj, string name) => obj.Child(name);

    /// <summary>Removes the children inside the call.</summary>
    public static void ClearChildren(this SceneObject obj)
    {
        for (var i = obj.Children.Count - 1; i >= 0; i--)
            obj.Children[i].DestroyNow();
    }

    public static SceneObject GetOrCreateChildByName(this SceneObject obj, string name) => obj.Child(name) ?? new SceneObject(name, obj);

    /// <summary>A child of this name without children of its own; one that has some is removed, unless told to leave it.</summary>
    public static SceneObject GetOrCreateEmptyChildByName(this SceneObject obj, string name, bool forceDestroyNonEmptyChild = true)
    {
        var child = obj.Child(name);
        if (child is { Children.Count: 0 })
            return child;
        if (forceDestroyNonEmptyChild)
            child?.DestroyNow();
        return new SceneObject(name, obj);
    }

    /// <summary>Lays a widget out inside the call, for code that needs its new size.</summary>
    public static void Rebuild(this SceneObject widget) => Layout.RebuildNow(widget);

    /// <summary>Lays a widget out in the next frame, when what it shows has its size.</summary>
    public static void MarkRebuild(this SceneObject widget)
    {
        RebuildLater().Forget();

        async Task RebuildLater()
        {
            await Async.NextFrame();
            if (widget.Alive())
                widget.Rebuild();
        }
    }
}
