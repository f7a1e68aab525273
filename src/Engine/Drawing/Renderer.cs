using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Marks a component that draws the visuals of its object's descendants itself, with <see cref="Renderer.DrawDescendants"/>.
/// They are then not drawn as part of the world. Example: a hero shown in a window.
/// </summary>
public interface IRenderRoot;

/// <summary>Renders a frame: first the world as seen by the camera, then the canvases.</summary>
public static class Renderer
{
    private static Visual[] s_visuals = new Visual[256];
    private static int s_visualCount, s_sortedVisualCount;
    private static ulong[] s_sortKeys = new ulong[256];
    private static Visual[] s_sortedVisuals = new Visual[256];

    /// <summary>Loads texture pages on other threads, so that the first frame that shows them isn't delayed.</summary>
    /// <param name="pages">Names of <see cref="Assets.Pages"/> such as "ui" or "battle", the most urgent first.</param>
    public static void PreloadPages(params ReadOnlySpan<string> pages)
    {
        foreach (var name in pages)
            foreach (var page in Assets.Pages)
                if (page.Name == name && !page.IsUploaded)
                    PageMipmaps.Preload(page);
    }

    /// <summary>Loads texture pages in advance and keeps them in memory, even if they aren't used for a long time.</summary>
    public static void PreloadAndPinPages(params ReadOnlySpan<string> pages)
    {
        foreach (var page in Assets.Pages)
            page.IsPinned |= pages.Contains(page.Name);
        PreloadPages(pages);
    }

    public static void Draw(DrawList list)
    {
        list.Clear();
        list.ViewMatrix = Camera.ViewMatrix;
        DrawVisuals(list, null);
        list.ViewMatrix = Matrix3x2.Identity;
        Canvas.DrawAll(list);
    }

    /// <summary>Draws the visuals of all descendants of an object that has an <see cref="IRenderRoot"/> component.</summary>
    public static void DrawDescendants(SceneObject root, DrawList list, in Matrix3x2 toScreen)
    {
        var outer = list.ViewMatrix;
        list.ViewMatrix = toScreen;
        DrawVisuals(list, root);
        list.ViewMatrix = outer;
    }

    private static void DrawVisuals(DrawList list, SceneObject? root)
    {
        var first = s_sortedVisualCount; // not 0 in a recursive call: a visual that is being drawn can draw its own descendants
        var count = 0;
        if (s_sortedVisuals.Length < first + s_visualCount)
        {
            Array.Resize(ref s_sortedVisuals, first + s_visuals.Length);
            Array.Resize(ref s_sortKeys, first + s_visuals.Length);
        }
        for (var i = 0; i < s_visualCount; i++)
        {
            var visual = s_visuals[i];
            var offset = Vector2.Zero;
            var ancestor = visual.Object;
            for (; ancestor is not null && !ancestor.IsRenderRoot; ancestor = ancestor.Parent)
                offset += ancestor.RenderOffset;
            if (ancestor != root)
                continue;
            var worldMatrix = visual.Object.WorldMatrix;
            worldMatrix.Translation += offset;
            visual.WorldMatrix = worldMatrix;
            s_sortKeys[first + count] = visual.SortKey;
            s_sortedVisuals[first + count++] = visual;
        }
        Array.Sort(s_sortKeys, s_sortedVisuals, first, count);
        s_sortedVisualCount += count;
        var tint = list.Tint;
        for (var i = 0; i < count; i++)
        {
            var visual = s_sortedVisuals[first + i];
            if (visual.Alpha <= 0)
                continue;
            if (visual.Alpha < 1)
                list.Tint = tint.Fade(visual.Alpha);
            list.DrawSafely(visual, static (it, list) => it.Draw(list));
            list.Tint = tint;
        }
        Array.Clear(s_sortedVisuals, first, count);
        s_sortedVisualCount = first;
    }

    internal static void Add(Visual visual)
    {
        if (s_visualCount == s_visuals.Length)
            Array.Resize(ref s_visuals, s_visualCount * 2);
        visual.IndexInRenderer = s_visualCount;
        s_visuals[s_visualCount++] = visual;
    }

    internal static void Remove(Visual visual)
    {
        var last = s_visuals[--s_visualCount];
        s_visuals[visual.IndexInRenderer] = last;
        last.IndexInRenderer = visual.IndexInRenderer;
        s_visuals[s_visualCount] = null!;
    }
}
