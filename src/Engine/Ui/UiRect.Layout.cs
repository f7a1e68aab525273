using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>Settings for the parent's layout group, and sizes that depend on the content.</summary>
public sealed partial class UiRect
{
    private Vector2 _wanted = new(float.NaN);
    private Vector2 _minSize, _maxSize = new(float.PositiveInfinity);
    private float _grow, _shrink = float.NaN, _basis = float.NaN;
    private Align _alignSelf;
    private bool _ignoreLayout;
    private bool _queued, _dirty;
    private (float Width, Vector2 Size) _measured = (float.NaN, default), _measuredBefore = (float.NaN, default);

    /// <summary>Share of the free space in a row or column, like "flex-grow" in CSS.</summary>
    public float Grow { get => _grow; set => Set(ref _grow, value); }

    /// <summary>Like "flex-shrink" in CSS. By default, only text and groups without a set width shrink, and only in rows.</summary>
    public float Shrink { get => _shrink; set => Set(ref _shrink, value); }

    /// <summary>Length before growing and shrinking, like "flex-basis" in CSS. NaN: the normal size.</summary>
    public float Basis { get => _basis; set => Set(ref _basis, value); }

    /// <summary>Alignment across the row or column. Auto: that of the group.</summary>
    public Align AlignSelf { get => _alignSelf; set => Set(ref _alignSelf, value); }

    public Vector2 MinSize { get => _minSize; set => Set(ref _minSize, value); }

    public Vector2 MaxSize { get => _maxSize; set => Set(ref _maxSize, value); }

    /// <summary>Whether the parent's layout group ignores this object.</summary>
    public bool IgnoreLayout { get => _ignoreLayout; set => Set(ref _ignoreLayout, value); }

    /// <summary>Dimensions that a <see cref="SizeFitter"/> adapts to the content, even if a size is set.</summary>
    internal (bool Width, bool Height) Fit;

    /// <summary>Whether this is the content of a horizontal scroll view, which may be wider than its parent.</summary>
    internal bool Scrolls;

    internal LayoutGroup? Group => Object?.Get<LayoutGroup>();

    internal bool IsAuto(int side) => side == 0
        ? (Fit.Width || float.IsNaN(_wanted.X)) && _anchorMin.X == _anchorMax.X
        : (Fit.Height || float.IsNaN(_wanted.Y)) && _anchorMin.Y == _anchorMax.Y;

    internal bool WantsWidth => !Fit.Width && !float.IsNaN(_wanted.X);

    internal bool WantsHeight => !Fit.Height && !float.IsNaN(_wanted.Y);

    internal float WantedWidth(float room) => Limit(WantsWidth ? _wanted.X : MathF.Min(Measure(float.PositiveInfinity).X, room), _minSize.X, _maxSize.X);

    internal float WantedHeight(float width) => Limit(WantsHeight ? _wanted.Y : Measure(width).Y, _minSize.Y, _maxSize.Y);

    /// <summary>If the minimum is larger than the maximum, the minimum applies.</summary>
    private static float Limit(float length, float min, float max) => MathF.Max(min, MathF.Min(max, length));

    /// <summary>Called by the parent's layout group. The position is the distance from the parent's upper left corner.</summary>
    internal void PutInGroup(float left, float top, float width, float height)
    {
        _grip = null;
        _anchorMin = _anchorMax = new Vector2(0, 1);
        _sizeDelta = new Vector2(width, height);
        _anchored = new Vector2(left + _pivot.X * width, -top - (1 - _pivot.Y) * height);
        _placed = Object.LocalPosition;
        Place();
    }

    /// <summary>Schedules a layout update because the content has changed, also for groups that depend on this size.</summary>
    internal void MarkContent()
    {
        for (var at = this; at is { _dirty: false, Object: not null };)
        {
            at._dirty = true;
            at._measured.Width = at._measuredBefore.Width = float.NaN;
            at.Enqueue();
            if (at._ignoreLayout || at.ParentRect is not { } parent || parent.Group is not { Enabled: true })
                return;
            at = parent;
        }
    }

    private void MarkParent()
    {
        if (ParentRect is { } parent && parent.Group is { Enabled: true })
            parent.MarkContent();
    }

    private void Enqueue()
    {
        if (_queued || Object is null)
            return;
        _queued = true;
        Layout.Enqueue(this);
    }

    internal void LayOut()
    {
        _dirty = false;
        try
        {
            if (this.Alive())
                FitToContent(); // still marked as queued, so that the new size doesn't queue this rectangle again
        }
        finally
        {
            _queued = false;
        }
        if (this.Alive() && Group is { Enabled: true } group)
            group.Arrange(_size);
    }

    private void FitToContent()
    {
        var (width, height) = (IsAuto(0), IsAuto(1));
        if (!width && !height || !_ignoreLayout && ParentRect?.Group is { Enabled: true })
            return;
        NoticeMove();
        if (width)
            _sizeDelta.X = Limit(MathF.Min(Measure(float.PositiveInfinity).X, RoomInParent()), _minSize.X, _maxSize.X);
        if (height)
            _sizeDelta.Y = Limit(Measure(width ? _sizeDelta.X : _size.X).Y, _minSize.Y, _maxSize.Y);
        // Store the fitted size, so that it remains when the size fitter is disabled.
        if (Fit.Width && !float.IsNaN(_wanted.X))
            _wanted.X = _sizeDelta.X;
        if (Fit.Height && !float.IsNaN(_wanted.Y))
            _wanted.Y = _sizeDelta.Y;
        Place();
    }

    internal float ShrinkIn(bool row) => !float.IsNaN(_shrink) ? _shrink : row && !WantsWidth && HoldsWords ? 1 : 0;

    private bool HoldsWords => Group is not null || Object.Get<Text>() is not null;

    /// <summary>Max. width for the content. Text and groups can't become wider than their parent, images can.</summary>
    private float RoomInParent() =>
        !Scrolls && HoldsWords && ParentRect is { _size.X: > 0 } parent && !parent.IsAuto(0)
            ? MathF.Max(0, parent._size.X - _margin.Left - _margin.Right)
            : float.PositiveInfinity;

    /// <summary>Size of the content at a given width. Caches two results, because nested groups measure repeatedly.</summary>
    private Vector2 Measure(float width)
    {
        if (_measured.Width == width)
            return _measured.Size;
        if (_measuredBefore.Width == width)
            return _measuredBefore.Size;
        _measuredBefore = _measured;
        return (_measured = (width, MeasureAnew(width))).Size;
    }

    private Vector2 MeasureAnew(float width)
    {
        if (Group is { } group)
            return group.Enabled ? group.Measure(width) : _size; // a disabled group keeps its size
        var size = Vector2.Zero;
        for (var i = 0; i < Object.Components.Count; i++)
            if (Object.Components[i] is IMeasured content)
                size = Vector2.Max(size, content.Measure(width));
        return size;
    }

    private void Set<T>(ref T field, T value)
    {
        if (EqualityComparer<T>.Default.Equals(field, value))
            return;
        field = value;
        MarkContent();
        MarkParent();
    }
}

/// <summary>A component whose content has a natural size.</summary>
internal interface IMeasured
{
    /// <param name="width">Available width, infinite if there is no limit.</param>
    Vector2 Measure(float width);
}
