using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>What a rectangle tells the group of its parent, and how it finds a size for itself.</summary>
public sealed partial class UiRect
{
    private Vector2 _wanted = new(float.NaN);
    private Vector2 _minSize, _maxSize = new(float.PositiveInfinity);
    private float _grow, _shrink = float.NaN, _basis = float.NaN;
    private Align _alignSelf;
    private bool _ignoreLayout;
    private bool _queued, _dirty;
    private (float Width, Vector2 Size) _measured = (float.NaN, default), _measuredBefore = (float.NaN, default);

    /// <summary>Share of the room that is left over in a row or column.</summary>
    public float Grow { get => _grow; set => Set(ref _grow, value); }

    /// <summary>Share of what is missing that this one gives up. Unless told, only words without a width give way in a row.</summary>
    public float Shrink { get => _shrink; set => Set(ref _shrink, value); }

    /// <summary>Length along the row or column before growing and shrinking; NaN: its own.</summary>
    public float Basis { get => _basis; set => Set(ref _basis, value); }

    /// <summary>Place across the row or column, where it differs from the group's.</summary>
    public Align AlignSelf { get => _alignSelf; set => Set(ref _alignSelf, value); }

    public Vector2 MinSize { get => _minSize; set => Set(ref _minSize, value); }

    public Vector2 MaxSize { get => _maxSize; set => Set(ref _maxSize, value); }

    /// <summary>Stands free, though its parent groups its children.</summary>
    public bool IgnoreLayout { get => _ignoreLayout; set => Set(ref _ignoreLayout, value); }

    /// <summary>Sides that a <see cref="SizeFitter"/> keeps as long as the content, whatever was set.</summary>
    internal (bool Width, bool Height) Fit;

    /// <summary>Seen through a window, it may be longer than that.</summary>
    internal bool Scrolls;

    internal LayoutGroup? Group => Object?.Get<LayoutGroup>();

    internal bool IsAuto(int side) => side == 0
        ? (Fit.Width || float.IsNaN(_wanted.X)) && _anchorMin.X == _anchorMax.X
        : (Fit.Height || float.IsNaN(_wanted.Y)) && _anchorMin.Y == _anchorMax.Y;

    internal bool WantsWidth => !Fit.Width && !float.IsNaN(_wanted.X);

    internal bool WantsHeight => !Fit.Height && !float.IsNaN(_wanted.Y);

    internal float WantedWidth(float room) => Limit(WantsWidth ? _wanted.X : MathF.Min(Measure(float.PositiveInfinity).X, room), _minSize.X, _maxSize.X);

    internal float WantedHeight(float width) => Limit(WantsHeight ? _wanted.Y : Measure(width).Y, _minSize.Y, _maxSize.Y);

    /// <summary>A smallest size above the largest is a designer's slip, and wins.</summary>
    private static float Limit(float length, float min, float max) => MathF.Max(min, MathF.Min(max, length));

    /// <summary>Where the parent's group puts it: distances from the parent's upper left corner.</summary>
    internal void PutInGroup(float left, float top, float width, float height)
    {
        _grip = null;
        _anchorMin = _anchorMax = new Vector2(0, 1);
        _sizeDelta = new Vector2(width, height);
        _anchored = new Vector2(left + _pivot.X * width, -top - (1 - _pivot.Y) * height);
        _placed = Object.LocalPosition;
        Place();
    }

    /// <summary>Something that decides its size changed: it and every group around it that cares is laid out before the next picture.</summary>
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
                FitToContent(); // still queued, so that its own change of size does not call it again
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
        // Switched off, the fitter leaves the size that it found.
        if (Fit.Width && !float.IsNaN(_wanted.X))
            _wanted.X = _sizeDelta.X;
        if (Fit.Height && !float.IsNaN(_wanted.Y))
            _wanted.Y = _sizeDelta.Y;
        Place();
    }

    internal float ShrinkIn(bool row) => !float.IsNaN(_shrink) ? _shrink : row && !WantsWidth && HoldsWords ? 1 : 0;

    private bool HoldsWords => Group is not null || Object.Get<Text>() is not null;

    /// <summary>Words and groups don't grow beyond the rectangle that they stand in; drawings may.</summary>
    private float RoomInParent() =>
        !Scrolls && HoldsWords && ParentRect is { _size.X: > 0 } parent && !parent.IsAuto(0)
            ? MathF.Max(0, parent._size.X - _margin.Left - _margin.Right)
            : float.PositiveInfinity;

    /// <summary>Size of what the object shows when it may be so wide. Nested groups ask again and again, hence the memory.</summary>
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
            return group.Enabled ? group.Measure(width) : _size; // a group at rest leaves everything as it is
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

/// <summary>A component that knows how large it wants to be.</summary>
internal interface IMeasured
{
    /// <param name="width">Room to either side, infinite where it may be as wide as it likes.</param>
    Vector2 Measure(float width);
}
