using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>How things share a line: at its start, middle or end, or with equal room between them.</summary>
public enum Justify { Center, Start, End, SpaceBetween, SpaceAround, SpaceEvenly }

/// <summary>Place across the line. Stretch applies to those whose size nobody set.</summary>
public enum Align { Auto, Center, Start, End, Stretch }

/// <summary>
/// Gives the children their places. Inactive ones take no room. Switched off, it leaves everything where it is,
/// so that things can fly about or hide without moving the others.
/// </summary>
[Needs(typeof(UiRect))]
public abstract class LayoutGroup : Component
{
    private Borders _padding;
    private float _gap, _lineGap = float.NaN;
    private Justify _justify;

    public Borders Padding { get => _padding; set => Set(ref _padding, value); }

    public float Gap { get => _gap; set => Set(ref _gap, value); }

    /// <summary>Room between lines; NaN: the same as <see cref="Gap"/>.</summary>
    public float LineGap { get => float.IsNaN(_lineGap) ? _gap : _lineGap; set => Set(ref _lineGap, value); }

    public Justify Justify { get => _justify; set => Set(ref _justify, value); }

    internal abstract Vector2 Measure(float width);

    internal abstract void Arrange(Vector2 size);

    protected Vector2 PaddingSize => new(_padding.Left + _padding.Right, _padding.Top + _padding.Bottom);

    protected void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        Object?.Get<UiRect>()?.MarkContent();
    }

    protected static bool TakesPart(SceneObject child, out UiRect rect) =>
        (rect = child.Get<UiRect>()!) is { IgnoreLayout: false } && child.ActiveSelf;

    internal override void Joined() => Object.GetOrAdd<UiRect>().MarkContent();

    /// <summary>Room before the first thing and extra room between two.</summary>
    protected (float Before, float Between) Spread(float free, int count) => _justify switch
    {
        Justify.Start => (0, 0),
        Justify.End => (free, 0),
        Justify.SpaceBetween when free > 0 && count > 1 => (0, free / (count - 1)),
        Justify.SpaceAround when free > 0 => (free / count / 2, free / count),
        Justify.SpaceEvenly when free > 0 => (free / (count + 1), free / (count + 1)),
        _ => (free / 2, 0),
    };
}
