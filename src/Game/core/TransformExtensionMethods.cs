using System.Numerics;

namespace Bramwick.Core;

/// <summary>Extensions for the rotation, children and layout of scene objects.</summary>
public static class TransformExtensionMethods
{
    public static void LookAt2D(this SceneObject obj, Vector2 direction) => obj.Rotation = Util.SignedAngle(direction);

    public static SceneObject? GetChildByName(this SceneObject obj, string name) => obj.FindChild(name);

    /// <summary>Destroys the children immediately, not at the end of the frame.</summary>
    public static void ClearChildren(this SceneObject obj)
    {
        for (var i = obj.Children.Count - 1; i >= 0; i--)
            obj.Children[i].DestroyNow();
    }

    public static SceneObject GetOrCreateChildByName(this SceneObject obj, string name) => obj.FindChild(name) ?? new SceneObject(name, obj);

    /// <summary>
    /// Returns the child with this name if it is empty. Otherwise, creates a new child with this name. The old one is
    /// destroyed, unless <paramref name="forceDestroyNonEmptyChild"/> is false.
    /// </summary>
    public static SceneObject GetOrCreateEmptyChildByName(this SceneObject obj, string name, bool forceDestroyNonEmptyChild = true)
    {
        var child = obj.FindChild(name);
        if (child is { Children.Count: 0 })
            return child;
        if (forceDestroyNonEmptyChild)
            child?.DestroyNow();
        return new SceneObject(name, obj);
    }

    /// <summary>Updates the layout immediately, for code that needs the new size.</summary>
    public static void Rebuild(this SceneObject widget) => Layout.RebuildNow(widget);

    /// <summary>Updates the layout in the next frame, when the sizes of the contents are known.</summary>
    public static void MarkRebuild(this SceneObject widget)
    {
        RebuildLater().Forget();

        async Task RebuildLater()
        {
            await Async.NextFrame();
            if (widget.IsAlive())
                widget.Rebuild();
        }
    }
}
