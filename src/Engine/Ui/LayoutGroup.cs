using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Distribution of children along the main axis, like "justify-content" in CSS.</summary>
public enum Justify { Center, Start, End, SpaceBetween, SpaceAround, SpaceEvenly }

/// <summary>
/// Alignment of children along the cross axis, like "align-items" in CSS. Stretch affects only children without a set size.
/// </summary>
public enum Align { Auto, Center, Start, End, Stretch }

/// <summary>
/// Arranges the children of an object. Inactive children take no space. While the group is disabled, all children keep their
/// positions, so that some can be animated or hidden without moving the others.
/// </summary>
[RequireComponent(typeof(UiRect))]
public abstract class LayoutGroup : Component
{
    private Borders _padding;
    private float _gap, _lineGap = float.NaN;
    private Justify _justify;

    public Borders Padding { get => _padding; set => Set(ref _padding, value); }

    public float Gap { get => _gap; set => Set(ref _gap, value); }

    /// <summary>Distance between the lines of a wrapped row or grid. NaN: the same as <see cref="Gap"/>.</summary>
    public float LineGap { get => float.IsNaN(_lineGap) ? _gap : _lineGap; set => Set(ref _lineGap, value); }

    public Justify Justify { get => _justify; set => Set(ref _justify, value); }

    internal abstract Vector2 Measure(float width);

    internal abstract void Arrange(Vector2 size);

    protected Vector2 TotalPadding => new(_padding.Left + _padding.Right, _padding.Top + _padding.Bottom);

    protected void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Object?.Get<UiRect>()?.MarkLayoutDirty();
    }

    protected static bool IsInLayout(SceneObject child, out UiRect rect) =>
        (rect = child.Get<UiRect>()!) is { IgnoreLayout: false } && child.ActiveSelf;

    internal override void OnEnableInternal() => Object.GetOrAdd<UiRect>().MarkLayoutDirty();

    /// <summary>Space before the first child, and additional space between two children.</summary>
    protected (float Before, float Between) GetSpacing(float free, int count) => _justify switch
    {
        Justify.Start => (0, 0),
        Justify.End => (free, 0),
        Justify.SpaceBetween when free > 0 && count > 1 => (0, free / (count - 1)),
        Justify.SpaceAround when free > 0 => (free / count / 2, free / count),
        Justify.SpaceEvenly when free > 0 => (free / (count + 1), free / (count + 1)),
        _ => (free / 2, 0),
    };
}
