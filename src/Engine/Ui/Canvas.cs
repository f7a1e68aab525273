using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// The root of a tree of UI objects, as large as the screen. One unit is a pixel, the origin the screen's lower left.
/// Children lie over their parents, later ones over earlier ones, canvases over each other by <see cref="Order"/>.
/// </summary>
[Needs(typeof(UiRect))]
public sealed class Canvas : Component, IScreenLayer
{
    private static readonly List<Canvas> s_all = [];

    /// <summary>Lies over every canvas with a lower one.</summary>
    public int Order { get; set; }

    /// <summary>What no notch or rounded corner covers: here, all of the window.</summary>
    public static Rect SafeArea => Screen.Bounds;

    /// <summary>For curves and offsets that are told from the screen's middle.</summary>
    public static Vector2 FromMiddle(Vector2 point) => point + Screen.Size / 2;

    /// <inheritdoc cref="FromMiddle"/>
    public static Vector2 ToMiddle(Vector2 point) => point - Screen.Size / 2;

    internal override void Made()
    {
        var rect = Object.GetOrAdd<UiRect>();
        rect.SetAnchors(Vector2.Zero, Vector2.Zero);
        rect.Pivot = Vector2.Zero;
        rect.AnchoredPosition = Vector2.Zero;
        rect.Size = Screen.Size;
        Pointer.Watch();
    }

    internal override void Joined()
    {
        s_all.Add(this);
        Renderer.Add(this);
    }

    internal override void Left()
    {
        s_all.Remove(this);
        Renderer.Remove(this);
    }

    void IScreenLayer.Draw(DrawList list) => UiTree.Draw(Object, list);

    /// <summary>The uppermost object that a finger at this point touches.</summary>
    internal static SceneObject? HitTest(Vector2 point)
    {
        SceneObject? found = null;
        Canvas? above = null;
        // Equal orders are drawn in the order in which they were switched on.
        foreach (var canvas in s_all)
            if ((above is null || canvas.Order >= above.Order) && UiTree.HitTest(canvas.Object, point) is { } hit)
                (found, above) = (hit, canvas);
        return found;
    }

    /// <summary>What the uppermost canvas with any words says.</summary>
    internal static string Words() => s_all.OrderByDescending(static canvas => canvas.Order)
        .Select(static canvas => string.Join(" | ", canvas.Object.GetAllInChildren<Text>().Select(static text => text.Value).Where(static words => words.Length > 0)))
        .FirstOrDefault(static words => words.Length > 0, "nothing");
}
