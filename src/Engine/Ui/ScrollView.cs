using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Scrolls content that is larger than the scroll view, by dragging or with the mouse wheel. Also works while the game is
/// paused. Content without <see cref="UiRect.Dock"/> and <see cref="UiRect.Fill"/> is docked to the edge where it starts.
/// </summary>
[RequireComponent(typeof(UiRect)), RequireComponent(typeof(Mask))]
public class ScrollView : Component, IBeginDrag, IDrag, IEndDrag, IPointerWheel
{
    private const float PixelsPerWheelStep = 110;
    private const float MinSpeed = 8;
    private const float MaxClickableSpeed = 100; // pixels per second; players can't aim at content that scrolls faster

    private UiRect? _content;
    private Vector2 _dragStartOffset, _lastOffset = new(float.NaN), _lastMaxOffset;
    private Vector2 _speed, _remainingWheelDistance;

    /// <summary>The scrolled object. By default the first child.</summary>
    [FromChild]
    public UiRect? Content { get => _content; set => _content = value; }

    public bool Horizontal { get; set; }

    public bool Vertical { get; set; } = true;

    /// <summary>Fraction of the speed that remains after one second: the lower, the sooner the content stops.</summary>
    public float DecelerationRate { get; set; } = 0.12f;

    /// <summary>Whether the content can be dragged beyond its ends. When released, it springs back.</summary>
    public bool IsElastic { get; set; } = true;

    /// <summary>Raised with the <see cref="NormalizedPosition"/> at the end of each frame in which the content has moved.</summary>
    public event Action<Vector2>? Changed;

    public UiRect Viewport => Object.GetOrAdd<UiRect>();

    public bool IsDragging { get; private set; }

    /// <summary>Whether the content is still moving after a drag or a turn of the mouse wheel.</summary>
    public bool IsMoving => _speed != Vector2.Zero || _remainingWheelDistance != Vector2.Zero;

    /// <summary>Speed of the content in pixels per second, positive to the right and up.</summary>
    public Vector2 Velocity { get => new(-_speed.X, _speed.Y); set => _speed = new Vector2(-value.X, value.Y); }

    /// <summary>Scroll position from 0 (left, bottom) to 1 (right, top).</summary>
    public Vector2 NormalizedPosition
    {
        get
        {
            Layout.Flush();
            var (offset, range) = (Offset, MaxOffset);
            return new Vector2(range.X > 0 ? offset.X / range.X : 0, range.Y > 0 ? 1 - offset.Y / range.Y : 1);
        }
        set
        {
            Layout.Flush();
            var range = MaxOffset;
            Offset = new Vector2(Horizontal ? value.X * range.X : Offset.X, Vertical ? (1 - value.Y) * range.Y : Offset.Y);
        }
    }

    public float HorizontalPosition { get => NormalizedPosition.X; set => NormalizedPosition = NormalizedPosition with { X = value }; }

    public float VerticalPosition { get => NormalizedPosition.Y; set => NormalizedPosition = NormalizedPosition with { Y = value }; }

    /// <summary>Scroll position in pixels, from the left and top end of the content.</summary>
    public Vector2 Offset
    {
        get
        {
            if (Area is not { } area)
                return Vector2.Zero;
            var viewport = Viewport.Local;
            return new Vector2(viewport.X - area.X, area.Y + area.Height - viewport.Y - viewport.Height);
        }
        set
        {
            if (_content is not null && value - Offset is var movement && movement != Vector2.Zero)
                _content.Object.LocalPosition += new Vector2(-movement.X, movement.Y);
        }
    }

    public Vector2 MaxOffset => Area is { } area ? Vector2.Max(Vector2.Zero, area.Size - Viewport.Size) : Vector2.Zero;

    /// <summary>False if the content can be scrolled endlessly.</summary>
    protected virtual bool HasEnds => true;

    /// <summary>Whether an object is in a scroll view that moves too fast for the player to click something on purpose.</summary>
    internal static bool IsScrollingFast(SceneObject? target) =>
        target?.GetInParents<ScrollView>() is { } list && (list._speed.Length() > MaxClickableSpeed || IsScrollingFast(list.Object.Parent));

    public void StopMovement() => _speed = _remainingWheelDistance = Vector2.Zero;

    public virtual void OnBeginDrag(PointerEvent pointer)
    {
        StopMovement();
        _dragStartOffset = Offset;
        IsDragging = true;
    }

    public virtual void OnDrag(PointerEvent pointer)
    {
        if (!IsDragging)
            return;
        // Subtract the threshold, or the content would jump when the drag starts.
        var movement = pointer.Position - pointer.PressPosition;
        if (movement.Length() > Pointer.DragThreshold)
            movement -= Vector2.Normalize(movement) * Pointer.DragThreshold;
        var offset = _dragStartOffset + new Vector2(Horizontal ? -movement.X : 0, Vertical ? movement.Y : 0);
        var (range, size) = (MaxOffset, Viewport.Size);
        Offset = HasEnds ? new Vector2(ApplyRubberBand(offset.X, range.X, size.X), ApplyRubberBand(offset.Y, range.Y, size.Y)) : offset;
    }

    public virtual void OnEndDrag(PointerEvent pointer) => IsDragging = false;

    public virtual bool AcceptsDrag(Vector2 movement) =>
        Horizontal && Vertical || (MathF.Abs(movement.X) > MathF.Abs(movement.Y) ? Horizontal : Vertical);

    /// <summary>Horizontal lists leave the mouse wheel to a vertical list around them.</summary>
    public virtual bool AcceptsWheel => Vertical;

    public virtual void OnPointerWheel(PointerEvent pointer)
    {
        _speed = Vector2.Zero;
        _remainingWheelDistance += (Vertical ? -Vector2.UnitY : -Vector2.UnitX) * (pointer.WheelSteps * PixelsPerWheelStep);
    }

    internal override void OnCreateInternal()
    {
        for (var i = 0; _content is null && i < Object.Children.Count; i++)
            _content = Object.Children[i].Get<UiRect>();
        if (_content is null)
            return;
        _content.IsHorizontalScrollContent = Horizontal;
        if (_content is not { Dock: Edge.None, Fill: Edge.None } content)
            return;
        content.Dock = Horizontal && Vertical ? Edge.Top | Edge.Left : Vertical ? Edge.Top : Edge.Left;
        if (!Horizontal)
            content.Fill = Edge.X;
        else if (!Vertical)
            content.Fill = Edge.Y;
    }

    internal override void OnDisableInternal()
    {
        IsDragging = false;
        StopMovement();
    }

    protected override void OnLateUpdate()
    {
        if (Input.WasPointerPressed && Pointer.WasPressedOn(Object))
            StopMovement();
        var (offset, range) = (Offset, MaxOffset);
        if (IsDragging)
            MeasureSpeed(offset);
        else if (HasEnds && range != _lastMaxOffset)
            Offset = Vector2.Clamp(offset, Vector2.Zero, range); // after a resize, keep the offset within the new range
        else if (IsMoving || HasEnds && Vector2.Clamp(offset, Vector2.Zero, range) != offset)
            Offset = AdvanceMovement(offset, range);
        _lastMaxOffset = range;
        offset = Offset;
        if (offset == _lastOffset)
            return;
        _lastOffset = offset;
        OnScrolled();
        Changed?.Invoke(NormalizedPosition);
    }

    protected virtual void OnScrolled() { }

    private Rect? Area => _content.IsAlive() ? _content.Local.Transform(_content.Object.LocalMatrix) : null;

    /// <summary>
    /// Measures the drag speed, averaged over a few frames, so that the content keeps moving at this speed after the release.
    /// </summary>
    private void MeasureSpeed(Vector2 offset)
    {
        if (Time.RealDelta > 0 && !float.IsNaN(_lastOffset.X))
            _speed = Vector2.Lerp(_speed, (offset - _lastOffset) / Time.RealDelta, MathF.Min(1, Time.RealDelta * 20));
    }

    private Vector2 AdvanceMovement(Vector2 offset, Vector2 range)
    {
        var time = Time.RealDelta;
        var wheelMovement = _remainingWheelDistance * (1 - MathF.Exp(-16 * time));
        _remainingWheelDistance = (_remainingWheelDistance - wheelMovement) is var left && left.LengthSquared() < 0.25f ? Vector2.Zero : left;
        offset += wheelMovement + _speed * time;
        _speed *= MathF.Pow(DecelerationRate, time);
        if (_speed.LengthSquared() < MinSpeed * MinSpeed)
            _speed = Vector2.Zero;
        if (!HasEnds)
            return offset;
        return new Vector2(SpringBack(offset.X, range.X, ref _speed.X, ref _remainingWheelDistance.X, time), SpringBack(offset.Y, range.Y, ref _speed.Y, ref _remainingWheelDistance.Y, time));
    }

    /// <summary>Springs the content back if it was scrolled beyond its end.</summary>
    private float SpringBack(float offset, float range, ref float speed, ref float wheelDistance, float time)
    {
        var end = Math.Clamp(offset, 0, range);
        if (offset == end)
            return offset;
        wheelDistance = 0;
        speed *= MathF.Exp(-25 * time);
        offset += (end - offset) * (1 - MathF.Exp(-14 * time));
        if (IsElastic && MathF.Abs(offset - end) > 0.5f)
            return offset;
        speed = 0;
        return end;
    }

    /// <summary>Rubber-band effect: the further the content is dragged beyond its end, the less it follows.</summary>
    private float ApplyRubberBand(float offset, float range, float size)
    {
        var end = Math.Clamp(offset, 0, range);
        var overshoot = MathF.Abs(offset - end);
        return !IsElastic || overshoot == 0 ? end : end + MathF.Sign(offset - end) * (1 - 1 / (overshoot * 0.55f / MathF.Max(1, size) + 1)) * size;
    }
}
