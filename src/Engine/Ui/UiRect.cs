using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// The rectangle of a UI object. Two anchors attach it to its parent's rectangle: fractions from the lower left (0, 0) to the
/// upper right corner (1, 1). Between different anchors, the rectangle stretches. The object's position is that of the pivot.
/// A width or height that isn't set adapts to the content: text, image or layout group.
/// </summary>
public sealed partial class UiRect : Component
{
    private Vector2 _anchorMin = new(0.5f), _anchorMax = new(0.5f), _pivot = new(0.5f);
    private Vector2 _anchored;
    private Vector2 _sizeDelta;
    private Vector2 _size;
    private Vector2 _placed;

    /// <summary>The point that keeps its position when the size changes. Null: the pivot.</summary>
    private Vector2? _grip;

    private Vector2 _contentShift;

    public Vector2 AnchorMin { get => _anchorMin; set => SetAnchors(value, _anchorMax); }

    public Vector2 AnchorMax { get => _anchorMax; set => SetAnchors(_anchorMin, value); }

    /// <summary>The center of rotation and scaling, as a fraction of the size. Located at the object's position.</summary>
    public Vector2 Pivot
    {
        get => _pivot;
        set
        {
            if (_pivot == value)
                return;
            NoticeMove();
            _pivot = value;
            if (_grip is not null)
                Hang();
            else
                Place();
            PlaceChildren();
        }
    }

    /// <summary>Offset of the pivot from the anchors.</summary>
    public Vector2 AnchoredPosition
    {
        get
        {
            NoticeMove();
            return _anchored;
        }
        set
        {
            NoticeMove();
            _anchored = value;
            Place();
        }
    }

    /// <summary>Difference between the size and the distance of the anchors. If both anchors are equal, this is the size.</summary>
    public Vector2 SizeDelta
    {
        get => _sizeDelta;
        set
        {
            _wanted = _sizeDelta = value;
            Place();
            MarkContent();
        }
    }

    public Vector2 Size
    {
        get => _size;
        set => SizeDelta = value - (_anchorMax - _anchorMin) * (ParentRect?._size ?? Vector2.Zero);
    }

    /// <summary>Set it to NaN to make it adapt to the content.</summary>
    public float Width { get => _size.X; set => SetSide(value, float.NaN, width: true); }

    /// <inheritdoc cref="Width"/>
    public float Height { get => _size.Y; set => SetSide(float.NaN, value, width: false); }

    /// <summary>The rectangle in local space, where the pivot is (0, 0).</summary>
    public Rect Local => new(-_pivot * _size, _size - _pivot * _size);

    /// <summary>Axis-aligned bounding box in screen coordinates.</summary>
    public Rect WorldRect => Local.Through(Object.World);

    public UiRect? ParentRect => Object?.Parent?.Get<UiRect>();

    /// <summary>Offset of all children, in addition to their own positions. Used for the label of a pressed button.</summary>
    public Vector2 ContentShift
    {
        get => _contentShift;
        set
        {
            if (_contentShift == value)
                return;
            _contentShift = value;
            PlaceChildren();
        }
    }

    /// <summary>Whether a point in screen coordinates is inside the rectangle, which can be rotated and scaled.</summary>
    public bool Contains(Vector2 point) =>
        Matrix3x2.Invert(Object.World, out var back) && Local.Contains(Vector2.Transform(point, back));

    public void SetAnchors(Vector2 min, Vector2 max)
    {
        if (_anchorMin == min && _anchorMax == max)
            return;
        NoticeMove();
        (_anchorMin, _anchorMax) = (min, max);
        // A stretched side gets its length from the anchors: clear the one that was calculated from the content.
        if (min.X != max.X && float.IsNaN(_wanted.X))
            _sizeDelta.X = 0;
        if (min.Y != max.Y && float.IsNaN(_wanted.Y))
            _sizeDelta.Y = 0;
        Place();
        MarkContent();
    }

    private void SetSide(float x, float y, bool width)
    {
        var span = (_anchorMax - _anchorMin) * (ParentRect?._size ?? Vector2.Zero);
        if (width)
            _wanted.X = x - span.X;
        else
            _wanted.Y = y - span.Y;
        if (!float.IsNaN(_wanted.X))
            _sizeDelta.X = _wanted.X;
        if (!float.IsNaN(_wanted.Y))
            _sizeDelta.Y = _wanted.Y;
        Place();
        MarkContent();
    }

    /// <summary>Updates the anchored position if a tween or game code has moved the object itself.</summary>
    private void NoticeMove()
    {
        if (Object is null || Object.LocalPosition == _placed)
            return;
        _anchored += Object.LocalPosition - _placed;
        _placed = Object.LocalPosition;
    }

    /// <summary>Updates the size and position, and those of the children if they depend on this size.</summary>
    private void Place()
    {
        if (Object is null)
            return;
        NoticeMove();
        var parent = ParentRect;
        var outer = parent?._size ?? Vector2.Zero;
        var size = Vector2.Max(Vector2.Zero, (_anchorMax - _anchorMin) * outer + _sizeDelta);
        if (_grip is { } grip)
            _anchored += (_pivot - grip) * (size - _size);
        _placed = AnchorPoint(parent) + _anchored;
        Object.LocalPosition = _placed;
        if (size == _size)
            return;
        _size = size;
        PlaceChildren();
        if (Group is not null || IsAuto(0) || IsAuto(1))
            Enqueue();
    }

    private void PlaceChildren()
    {
        for (var i = 0; i < (Object?.Children.Count ?? 0); i++)
            Object!.Children[i].Get<UiRect>()?.Place();
    }

    /// <summary>Position of the pivot in the parent's space if <see cref="AnchoredPosition"/> were zero.</summary>
    private Vector2 AnchorPoint(UiRect? parent) => parent is null
        ? Vector2.Zero
        : (_anchorMin + _pivot * (_anchorMax - _anchorMin) - parent._pivot) * parent._size + parent._contentShift;

    internal override void Joined()
    {
        Place();
        MarkContent();
    }

    internal override void Left() => MarkParent();

    protected override void OnChildrenChanged()
    {
        if (Group is not null)
            MarkContent();
    }

    protected override void OnParentChanged(bool keptWorld)
    {
        if (keptWorld)
        {
            _placed = Object.LocalPosition;
            _anchored = _placed - AnchorPoint(ParentRect);
        }
        Place();
        MarkContent();
    }
}
