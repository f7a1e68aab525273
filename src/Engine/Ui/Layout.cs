namespace Emberwatch.Engine;

/// <summary>
/// Lays out what changed, once a frame before drawing, from the outside in. Who needs sizes and places in the same
/// call asks for <see cref="RebuildNow"/>.
/// </summary>
public static class Layout
{
    private static readonly PriorityQueue<UiRect, int> s_queue = new();

    static Layout() => Loop.On(Phase.Layout, Flush);

    /// <summary>The object and everything below it are laid out before the next picture.</summary>
    public static void Mark(SceneObject it)
    {
        it.Get<UiRect>()?.MarkContent();
        for (var i = 0; i < it.Children.Count; i++)
            Mark(it.Children[i]);
    }

    /// <summary>Lays the object out, with everything below it and whatever depends on it.</summary>
    public static void RebuildNow(SceneObject it)
    {
        Mark(it);
        Flush();
    }

    internal static void Enqueue(UiRect rect)
    {
        var depth = 0;
        for (var at = rect.Object.Parent; at is not null; at = at.Parent)
            depth++;
        s_queue.Enqueue(rect, depth);
    }

    internal static void Flush()
    {
        for (var left = 100_000; s_queue.TryDequeue(out var rect, out _); left--)
        {
            if (left == 0)
            {
                Log.Error("Layout", $"'{rect.Object.Name}' and its surroundings never agree on their sizes.");
                s_queue.Clear();
                return;
            }
            Guard.Run(rect, static it => it.LayOut());
        }
    }
}
