using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// The rectangle of a UI object. Two anchors attach it to its parent's rectangle: fractions from the lower left (0, 0) to the
/// upper right corner (1, 1). If the anchors differ, the rectangle stretches with its parent. The object's position is that
/// of the pivot. A width or height that isn't set adapts to the content: text, image or layout group.
/// </summary>
public sealed partial class UiRect : Component
{
    private Vector2 _anchorMin = new(0.5f), _anchorMax = new(0.5f), _pivot = new(0.5f);
    private Vector2 _anchoredPosition;
    private Vector2 _sizeDelta;
    private Vector2 _size;
    private Vector2 _lastLocalPosition;

    /// <summary>The point that keeps its position when the size changes. Null: the pivot.</summary>
    private Vector2? _fixedPoint;

    private Vector2 _contentOffset;

    public Vector2 AnchorMin { get => _anchorMin; set => SetAnchors(value, _anchorMax); }

    public Vector2 AnchorMax { get => _anchorMax; set => SetAnchors(_anchorMin, value); }

    /// <summary>
    /// The center of rotation and scaling, as a fraction of the size. The object's position is that of the pivot.
    /// </summary>
    public Vector2 Pivot
    {
        get => _pivot;
        set
        {
            if (_pivot == value)
                return;
            SyncPosition();
            _pivot = value;
            if (_fixedPoint is not null)
                ApplyDocking();
            else
                UpdateRect();
            UpdateChildren();
        }
    }

    /// <summary>Offset of the pivot from the anchors.</summary>
    public Vector2 AnchoredPosition
    {
        get
        {
            SyncPosition();
            return _anchoredPosition;
        }
        set
        {
            SyncPosition();
            _anchoredPosition = value;
            UpdateRect();
        }
    }

    /// <summary>Size relative to the distance between the anchors. If both anchors are equal, this is the size.</summary>
    public Vector2 SizeDelta
    {
        get => _sizeDelta;
        set
        {
            _fixedSize = _sizeDelta = value;
            UpdateRect();
            MarkLayoutDirty();
        }
    }

    public Vector2 Size
    {
        get => _size;
        set => SizeDelta = value - (_anchorMax - _anchorMin) * (ParentRect?._size ?? Vector2.Zero);
    }

    /// <summary>Set this to NaN to adapt the size to the content.</summary>
    public float Width { get => _size.X; set => SetWidthOrHeight(value, float.NaN, isWidth: true); }

    /// <inheritdoc cref="Width"/>
    public float Height { get => _size.Y; set => SetWidthOrHeight(float.NaN, value, isWidth: false); }

    /// <summary>The rectangle in local space, where the pivot is (0, 0).</summary>
    public Rect Local => new(-_pivot * _size, _size - _pivot * _size);

    /// <summary>The rectangle's axis-aligned bounding box in screen coordinates.</summary>
    public Rect WorldRect => Local.Transform(Object.WorldMatrix);

    public UiRect? ParentRect => Object?.Parent?.Get<UiRect>();

    /// <summary>Offset of all children, in addition to their own positions. Used for the label of a pressed button.</summary>
    public Vector2 ContentOffset
    {
        get => _contentOffset;
        set
        {
            if (_contentOffset == value)
                return;
            _contentOffset = value;
            UpdateChildren();
        }
    }

    public void SetAnchors(Vector2 min, Vector2 max)
    {
        if (_anchorMin == min && _anchorMax == max)
            return;
        SyncPosition();
        (_anchorMin, _anchorMax) = (min, max);
        // If the two anchors differ, they determine the size: clear the size calculated from the content.
        if (min.X != max.X && float.IsNaN(_fixedSize.X))
            _sizeDelta.X = 0;
        if (min.Y != max.Y && float.IsNaN(_fixedSize.Y))
            _sizeDelta.Y = 0;
        UpdateRect();
        MarkLayoutDirty();
    }

    private void SetWidthOrHeight(float x, float y, bool isWidth)
    {
        var anchorDistance = (_anchorMax - _anchorMin) * (ParentRect?._size ?? Vector2.Zero);
        if (isWidth)
            _fixedSize.X = x - anchorDistance.X;
        else
            _fixedSize.Y = y - anchorDistance.Y;
        if (!float.IsNaN(_fixedSize.X))
            _sizeDelta.X = _fixedSize.X;
        if (!float.IsNaN(_fixedSize.Y))
            _sizeDelta.Y = _fixedSize.Y;
        UpdateRect();
        MarkLayoutDirty();
    }

    /// <summary>Updates the anchored position if a tween or game code has moved the object itself.</summary>
    private void SyncPosition()
    {
        if (Object is null || Object.LocalPosition == _lastLocalPosition)
            return;
        _anchoredPosition += Object.LocalPosition - _lastLocalPosition;
        _lastLocalPosition = Object.LocalPosition;
    }

    /// <summary>Updates the size and position. If the size has changed, also updates the children.</summary>
    private void UpdateRect()
    {
        if (Object is null)
            return;
        SyncPosition();
        var parent = ParentRect;
        var parentSize = parent?._size ?? Vector2.Zero;
        var size = Vector2.Max(Vector2.Zero, (_anchorMax - _anchorMin) * parentSize + _sizeDelta);
        if (_fixedPoint is { } fixedPoint)
            _anchoredPosition += (_pivot - fixedPoint) * (size - _size);
        _lastLocalPosition = GetAnchorPoint(parent) + _anchoredPosition;
        Object.LocalPosition = _lastLocalPosition;
        if (size == _size)
            return;
        _size = size;
        UpdateChildren();
        if (LayoutGroup is not null || IsAutoSized(0) || IsAutoSized(1))
            Enqueue();
    }

    private void UpdateChildren()
    {
        for (var i = 0; i < (Object?.Children.Count ?? 0); i++)
            Object!.Children[i].Get<UiRect>()?.UpdateRect();
    }

    /// <summary>Position of the pivot in the parent's space if <see cref="AnchoredPosition"/> were zero.</summary>
    private Vector2 GetAnchorPoint(UiRect? parent) => parent is null
        ? Vector2.Zero
        : (_anchorMin + _pivot * (_anchorMax - _anchorMin) - parent._pivot) * parent._size + parent._contentOffset;

    internal override void OnEnableInternal()
    {
        UpdateRect();
        MarkLayoutDirty();
    }

    internal override void OnDisableInternal() => MarkParentLayoutDirty();

    protected override void OnChildrenChanged()
    {
        if (LayoutGroup is not null)
            MarkLayoutDirty();
    }

    protected override void OnParentChanged(bool keptWorldTransform)
    {
        if (keptWorldTransform)
        {
            _lastLocalPosition = Object.LocalPosition;
            _anchoredPosition = _lastLocalPosition - GetAnchorPoint(ParentRect);
        }
        UpdateRect();
        MarkLayoutDirty();
    }
}
