namespace Emberwatch.Engine;

/// <summary>
/// Updates the layout of changed UI objects once per frame, before drawing. If code needs the new sizes and positions
/// immediately, call <see cref="RebuildNow"/>.
/// </summary>
public static class Layout
{
    private static readonly PriorityQueue<UiRect, int> s_dirtyRects = new();

    static Layout() => GameLoop.AddCallback(FramePhase.Layout, Flush);

    /// <summary>Schedules a layout update for an object and its descendants.</summary>
    public static void MarkDirty(SceneObject target)
    {
        target.Get<UiRect>()?.MarkLayoutDirty();
        for (var i = 0; i < target.Children.Count; i++)
            MarkDirty(target.Children[i]);
    }

    /// <summary>Immediately updates the layout of an object, its descendants and everything that depends on its size.</summary>
    public static void RebuildNow(SceneObject target)
    {
        MarkDirty(target);
        Flush();
    }

    internal static void Enqueue(UiRect rect)
    {
        var depth = 0;
        for (var ancestor = rect.Object.Parent; ancestor is not null; ancestor = ancestor.Parent)
            depth++;
        s_dirtyRects.Enqueue(rect, depth);
    }

    internal static void Flush()
    {
        for (var left = 100_000; s_dirtyRects.TryDequeue(out var rect, out _); left--)
        {
            if (left == 0)
            {
                Log.Error("Layout", $"Endless layout loop: '{rect.Object.Name}' and its parents or children keep changing each other's size.");
                s_dirtyRects.Clear();
                return;
            }
            ExceptionGuard.Run(rect, static it => it.UpdateLayout());
        }
    }
}
