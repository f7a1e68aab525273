using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Root of a tree of UI objects, as large as the screen. One unit is a screen pixel, the origin is the lower left corner.
/// Children are in front of their parents and of their previous siblings.
/// </summary>
[RequireComponent(typeof(UiRect))]
public sealed class Canvas : Component
{
    private static readonly List<Canvas> s_canvases = []; // from back to front

    /// <summary>
    /// Canvases with a higher order are in front. If the order is equal, the canvas that was enabled last is in front.
    /// </summary>
    public int Order
    {
        get;
        set
        {
            field = value;
            if (s_canvases.Remove(this))
                OnEnableInternal(); // inserts the canvas again, because the list is sorted by order
        }
    }

    /// <summary>Area without notches and rounded corners. On desktop systems that is the whole screen.</summary>
    public static Rect SafeArea => Screen.Bounds;

    /// <summary>Converts a point relative to the center of the screen to screen coordinates.</summary>
    public static Vector2 CenteredToScreen(Vector2 point) => point + Screen.Size / 2;

    /// <summary>Converts screen coordinates to a point relative to the center of the screen.</summary>
    public static Vector2 ScreenToCentered(Vector2 point) => point - Screen.Size / 2;

    internal override void OnCreateInternal()
    {
        var rect = Object.GetOrAdd<UiRect>();
        rect.SetAnchors(Vector2.Zero, Vector2.Zero);
        rect.Pivot = Vector2.Zero;
        rect.AnchoredPosition = Vector2.Zero;
        rect.Size = Screen.Size;
        Pointer.Watch();
    }

    internal override void OnEnableInternal() => s_canvases.Insert(s_canvases.FindLastIndex(it => it.Order <= Order) + 1, this);

    internal override void OnDisableInternal() => s_canvases.Remove(this);

    internal static void DrawAll(DrawList list)
    {
        for (var i = 0; i < s_canvases.Count; i++)
            list.DrawSafely(s_canvases[i], static (it, list) => UiTree.Draw(it.Object, list));
    }

    /// <summary>Finds the frontmost object that receives pointer events at a point.</summary>
    internal static SceneObject? HitTest(Vector2 point)
    {
        for (var i = s_canvases.Count - 1; i >= 0; i--)
            if (UiTree.HitTest(s_canvases[i].Object, point) is { } hit)
                return hit;
        return null;
    }

    /// <summary>Returns all texts of the frontmost canvas that contains text, for error messages.</summary>
    internal static string GetVisibleText() => s_canvases.AsEnumerable().Reverse()
        .Select(static canvas => string.Join(" | ", canvas.Object.GetAllInChildren<Text>().Select(static text => text.Value).Where(static words => words.Length > 0)))
        .FirstOrDefault(static words => words.Length > 0, "nothing");
}
