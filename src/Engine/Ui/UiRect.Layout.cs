using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Settings for the parent's layout group, and sizes that depend on the content.</summary>
public sealed partial class UiRect
{
    private Vector2 _fixedSize = new(float.NaN);
    private Vector2 _minSize, _maxSize = new(float.PositiveInfinity);
    private float _flexGrow, _flexShrink = float.NaN, _flexBasis = float.NaN;
    private Align _alignSelf;
    private bool _ignoreLayout;
    private bool _isLayoutQueued, _isLayoutDirty;
    private (float Width, Vector2 Size) _measurement = (float.NaN, default), _previousMeasurement = (float.NaN, default);

    /// <summary>Share of the free space in a row or column, like "flex-grow" in CSS.</summary>
    public float Grow { get => _flexGrow; set => Set(ref _flexGrow, value); }

    /// <summary>
    /// Like "flex-shrink" in CSS. By default, only text and layout groups without a set width shrink, and only in rows.
    /// </summary>
    public float Shrink { get => _flexShrink; set => Set(ref _flexShrink, value); }

    /// <summary>Length before growing and shrinking, like "flex-basis" in CSS. NaN: the preferred size.</summary>
    public float Basis { get => _flexBasis; set => Set(ref _flexBasis, value); }

    /// <summary>Alignment along the cross axis of a row or column. Auto: as set by the layout group.</summary>
    public Align AlignSelf { get => _alignSelf; set => Set(ref _alignSelf, value); }

    public Vector2 MinSize { get => _minSize; set => Set(ref _minSize, value); }

    public Vector2 MaxSize { get => _maxSize; set => Set(ref _maxSize, value); }

    /// <summary>Whether the parent's layout group ignores this object.</summary>
    public bool IgnoreLayout { get => _ignoreLayout; set => Set(ref _ignoreLayout, value); }

    /// <summary>Dimensions whose set size is ignored, because a <see cref="SizeFitter"/> adapts them to the content.</summary>
    internal (bool Width, bool Height) FittedDimensions;

    /// <summary>Whether this is the content of a horizontal scroll view, which may be wider than its parent.</summary>
    internal bool IsHorizontalScrollContent;

    internal LayoutGroup? LayoutGroup => Object?.Get<LayoutGroup>();

    internal bool IsAutoSized(int axis) => axis == 0
        ? (FittedDimensions.Width || float.IsNaN(_fixedSize.X)) && _anchorMin.X == _anchorMax.X
        : (FittedDimensions.Height || float.IsNaN(_fixedSize.Y)) && _anchorMin.Y == _anchorMax.Y;

    internal bool HasFixedWidth => !FittedDimensions.Width && !float.IsNaN(_fixedSize.X);

    internal bool HasFixedHeight => !FittedDimensions.Height && !float.IsNaN(_fixedSize.Y);

    internal float GetPreferredWidth(float availableWidth) => ClampLength(HasFixedWidth ? _fixedSize.X : MathF.Min(Measure(float.PositiveInfinity).X, availableWidth), _minSize.X, _maxSize.X);

    internal float GetPreferredHeight(float width) => ClampLength(HasFixedHeight ? _fixedSize.Y : Measure(width).Y, _minSize.Y, _maxSize.Y);

    /// <summary>If the minimum is larger than the maximum, the minimum applies.</summary>
    private static float ClampLength(float length, float min, float max) => MathF.Max(min, MathF.Min(max, length));

    /// <summary>Called by the parent's layout group. The position is the distance from the parent's upper left corner.</summary>
    internal void PlaceInGroup(float left, float top, float width, float height)
    {
        _fixedPoint = null;
        _anchorMin = _anchorMax = new Vector2(0, 1);
        _sizeDelta = new Vector2(width, height);
        _anchoredPosition = new Vector2(left + _pivot.X * width, -top - (1 - _pivot.Y) * height);
        _lastLocalPosition = Object.LocalPosition;
        UpdateRect();
    }

    /// <summary>
    /// Schedules a layout update after a change of the content, also for the ancestors that depend on this size.
    /// </summary>
    internal void MarkLayoutDirty()
    {
        for (var current = this; current is { _isLayoutDirty: false, Object: not null };)
        {
            current._isLayoutDirty = true;
            current._measurement.Width = current._previousMeasurement.Width = float.NaN;
            current.Enqueue();
            if (current._ignoreLayout || current.ParentRect is not { } parent || parent.LayoutGroup is not { Enabled: true })
                return;
            current = parent;
        }
    }

    private void MarkParentLayoutDirty()
    {
        if (ParentRect is { } parent && parent.LayoutGroup is { Enabled: true })
            parent.MarkLayoutDirty();
    }

    private void Enqueue()
    {
        if (_isLayoutQueued || Object is null)
            return;
        _isLayoutQueued = true;
        Layout.Enqueue(this);
    }

    internal void UpdateLayout()
    {
        _isLayoutDirty = false;
        try
        {
            if (this.IsAlive())
                FitToContent(); // call this before resetting _isLayoutQueued, or the new size would queue this rectangle again
        }
        finally
        {
            _isLayoutQueued = false;
        }
        if (this.IsAlive() && LayoutGroup is { Enabled: true } group)
            group.Arrange(_size);
    }

    private void FitToContent()
    {
        var (width, height) = (IsAutoSized(0), IsAutoSized(1));
        if (!width && !height || !_ignoreLayout && ParentRect?.LayoutGroup is { Enabled: true })
            return;
        SyncPosition();
        if (width)
            _sizeDelta.X = ClampLength(MathF.Min(Measure(float.PositiveInfinity).X, GetAvailableWidth()), _minSize.X, _maxSize.X);
        if (height)
            _sizeDelta.Y = ClampLength(Measure(width ? _sizeDelta.X : _size.X).Y, _minSize.Y, _maxSize.Y);
        // Make the fitted size the fixed size, so that the rectangle keeps it when the SizeFitter is disabled.
        if (FittedDimensions.Width && !float.IsNaN(_fixedSize.X))
            _fixedSize.X = _sizeDelta.X;
        if (FittedDimensions.Height && !float.IsNaN(_fixedSize.Y))
            _fixedSize.Y = _sizeDelta.Y;
        UpdateRect();
    }

    internal float GetShrinkFactor(bool isRow) => !float.IsNaN(_flexShrink) ? _flexShrink : isRow && !HasFixedWidth && HasTextOrLayoutGroup ? 1 : 0;

    private bool HasTextOrLayoutGroup => LayoutGroup is not null || Object.Get<Text>() is not null;

    /// <summary>Max. width for the content. Text and layout groups can't become wider than their parent, images can.</summary>
    private float GetAvailableWidth() =>
        !IsHorizontalScrollContent && HasTextOrLayoutGroup && ParentRect is { _size.X: > 0 } parent && !parent.IsAutoSized(0)
            ? MathF.Max(0, parent._size.X - _margin.Left - _margin.Right)
            : float.PositiveInfinity;

    /// <summary>Size of the content at a given width. Caches two results, because nested groups measure repeatedly.</summary>
    private Vector2 Measure(float width)
    {
        if (_measurement.Width == width)
            return _measurement.Size;
        if (_previousMeasurement.Width == width)
            return _previousMeasurement.Size;
        _previousMeasurement = _measurement;
        return (_measurement = (width, MeasureContent(width))).Size;
    }

    private Vector2 MeasureContent(float width)
    {
        if (LayoutGroup is { } group)
            return group.Enabled ? group.Measure(width) : _size; // a disabled layout group isn't measured: keep the current size
        var size = Vector2.Zero;
        for (var i = 0; i < Object.Components.Count; i++)
            if (Object.Components[i] is IMeasurable content)
                size = Vector2.Max(size, content.Measure(width));
        return size;
    }

    private void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        MarkLayoutDirty();
        MarkParentLayoutDirty();
    }
}

/// <summary>A component whose content determines its preferred size, such as text or an image.</summary>
internal interface IMeasurable
{
    /// <param name="width">Available width, infinite if there is no limit.</param>
    Vector2 Measure(float width);
}
