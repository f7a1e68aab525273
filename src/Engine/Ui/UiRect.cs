using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// The rectangle of a UI object. It hangs on its parent's rectangle by two anchors, fractions from the lower left (0, 0)
/// to the upper right (1, 1): where they are apart, the rectangle stretches along. The object's own place is the pivot.
/// A side whose length nobody set is as long as what the object shows: its text, its drawing, its group of children.
/// </summary>
public sealed partial class UiRect : Component
{
    private Vector2 _anchorMin = new(0.5f), _anchorMax = new(0.5f), _pivot = new(0.5f);
    private Vector2 _anchored;
    private Vector2 _sizeDelta;
    private Vector2 _size;
    private Vector2 _placed;

    /// <summary>The point that stays where it is when the size changes, if not the pivot.</summary>
    private Vector2? _grip;

    private Vector2 _contentShift;

    public Vector2 AnchorMin { get => _anchorMin; set => SetAnchors(value, _anchorMax); }

    public Vector2 AnchorMax { get => _anchorMax; set => SetAnchors(_anchorMin, value); }

    /// <summary>The point of the rectangle that lies at the object's place and that it turns and grows around.</summary>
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

    /// <summary>Way from the anchors to the pivot.</summary>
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

    /// <summary>The size beyond what the anchors span; with both anchors in one point, the size.</summary>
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

    /// <summary>NaN lets the content decide.</summary>
    public float Width { get => _size.X; set => SetSide(value, float.NaN, width: true); }

    /// <inheritdoc cref="Width"/>
    public float Height { get => _size.Y; set => SetSide(float.NaN, value, width: false); }

    /// <summary>In the object's own space, where the pivot is (0, 0).</summary>
    public Rect Local => new(-_pivot * _size, _size - _pivot * _size);

    /// <summary>On the screen: the upright rectangle around it.</summary>
    public Rect WorldRect => Local.Through(Object.World);

    public UiRect? ParentRect => Object?.Parent?.Get<UiRect>();

    /// <summary>Moves all children without touching their numbers: the label of a button that is pushed in.</summary>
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

    /// <summary>Whether a point of the screen lies inside, turned and scaled as it may be.</summary>
    public bool Contains(Vector2 point) =>
        Matrix3x2.Invert(Object.World, out var back) && Local.Contains(Vector2.Transform(point, back));

    public void SetAnchors(Vector2 min, Vector2 max)
    {
        if (_anchorMin == min && _anchorMax == max)
            return;
        NoticeMove();
        (_anchorMin, _anchorMax) = (min, max);
        // What the content had decided is no addition to a stretched side.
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

    /// <summary>Tweens and game code move the object itself; the way from the anchors follows.</summary>
    private void NoticeMove()
    {
        if (Object is null || Object.LocalPosition == _placed)
            return;
        _anchored += Object.LocalPosition - _placed;
        _placed = Object.LocalPosition;
    }

    /// <summary>Works out size and place at once, and those of the children that hang on this size.</summary>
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

    /// <summary>Where the pivot would be without <see cref="AnchoredPosition"/>, in the parent's space.</summary>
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
