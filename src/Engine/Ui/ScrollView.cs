using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// A window onto a larger content, which a finger pushes and the wheel turns. It runs on in real time, so lists move
/// while the world stands still. Content that nobody hung up hangs on the edge where reading begins.
/// </summary>
[Needs(typeof(UiRect)), Needs(typeof(Mask))]
public class ScrollView : Component, IBeginDrag, IDrag, IEndDrag, IPointerWheel
{
    private const float WheelStep = 110;
    private const float SlowestSpeed = 8;
    private const float FastestAim = 100; // nobody means what passes by faster

    private UiRect? _content;
    private Vector2 _dragStart, _lastOffset = new(float.NaN), _lastRange;
    private Vector2 _speed, _wheelWay;

    /// <summary>What is seen through the window; unless told, the first child.</summary>
    [FromChild]
    public UiRect? Content { get => _content; set => _content = value; }

    public bool Horizontal { get; set; }

    public bool Vertical { get; set; } = true;

    /// <summary>Whether it runs on when the finger lets go.</summary>
    public bool Inertia { get; set; } = true;

    /// <summary>The part of its speed that is left after a second.</summary>
    public float Slowdown { get; set; } = 0.12f;

    /// <summary>Whether a finger can pull it over its ends, from where it springs back.</summary>
    public bool Elastic { get; set; } = true;

    /// <summary>Told at the end of a frame in which the content has moved, with <see cref="NormalizedPosition"/>.</summary>
    public event Action<Vector2>? Changed;

    public UiRect Viewport => Object.GetOrAdd<UiRect>();

    /// <summary>A finger holds the content.</summary>
    public bool IsHeld { get; private set; }

    /// <summary>It moves by itself, from a push or the wheel.</summary>
    public bool Runs => _speed != Vector2.Zero || _wheelWay != Vector2.Zero;

    /// <summary>Pixels a second in which the content moves, up and to the right.</summary>
    public Vector2 Velocity { get => new(-_speed.X, _speed.Y); set => _speed = new Vector2(-value.X, value.Y); }

    /// <summary>0 at the left, 1 at the right; 0 at the bottom, 1 at the top.</summary>
    public Vector2 NormalizedPosition
    {
        get
        {
            Layout.Flush();
            var (offset, range) = (Offset, Range);
            return new Vector2(range.X > 0 ? offset.X / range.X : 0, range.Y > 0 ? 1 - offset.Y / range.Y : 1);
        }
        set
        {
            Layout.Flush();
            var range = Range;
            Offset = new Vector2(Horizontal ? value.X * range.X : Offset.X, Vertical ? (1 - value.Y) * range.Y : Offset.Y);
        }
    }

    public float HorizontalPosition { get => NormalizedPosition.X; set => NormalizedPosition = NormalizedPosition with { X = value }; }

    public float VerticalPosition { get => NormalizedPosition.Y; set => NormalizedPosition = NormalizedPosition with { Y = value }; }

    /// <summary>How far the content is scrolled from its start, to the right and down.</summary>
    public Vector2 Offset
    {
        get
        {
            if (Area is not { } area)
                return Vector2.Zero;
            var window = Viewport.Local;
            return new Vector2(window.X - area.X, area.Y + area.Height - window.Y - window.Height);
        }
        set
        {
            if (_content is not null && value - Offset is var way && way != Vector2.Zero)
                _content.Object.LocalPosition += new Vector2(-way.X, way.Y);
        }
    }

    /// <summary>The largest <see cref="Offset"/>.</summary>
    public Vector2 Range => Area is { } area ? Vector2.Max(Vector2.Zero, area.Size - Viewport.Size) : Vector2.Zero;

    /// <summary>Without ends it can be scrolled for ever.</summary>
    protected virtual bool HasEnds => true;

    /// <summary>Whether something passes by on a list, too fast to be aimed at.</summary>
    internal static bool RunsUnder(SceneObject? it) =>
        it?.GetInParents<ScrollView>() is { } list && (list._speed.Length() > FastestAim || RunsUnder(list.Object.Parent));

    public void StopMovement() => _speed = _wheelWay = Vector2.Zero;

    public virtual void OnBeginDrag(PointerEvent touch)
    {
        StopMovement();
        _dragStart = Offset;
        IsHeld = true;
    }

    public virtual void OnDrag(PointerEvent touch)
    {
        if (!IsHeld)
            return;
        // The stretch that it took to begin is not made up for, or the content would jump.
        var way = touch.Position - touch.PressPosition;
        if (way.Length() > Pointer.DragThreshold)
            way -= Vector2.Normalize(way) * Pointer.DragThreshold;
        var offset = _dragStart + new Vector2(Horizontal ? -way.X : 0, Vertical ? way.Y : 0);
        var (range, size) = (Range, Viewport.Size);
        Offset = HasEnds ? new Vector2(Stretch(offset.X, range.X, size.X), Stretch(offset.Y, range.Y, size.Y)) : offset;
    }

    public virtual void OnEndDrag(PointerEvent touch)
    {
        IsHeld = false;
        if (!Inertia)
            _speed = Vector2.Zero;
    }

    public virtual bool TakesDrag(Vector2 way) =>
        Horizontal && Vertical || (MathF.Abs(way.X) > MathF.Abs(way.Y) ? Horizontal : Vertical);

    /// <summary>A wheel turns up and down; a list that only runs sideways leaves it to one around it.</summary>
    public virtual bool TakesWheel => Vertical;

    public virtual void OnPointerWheel(PointerEvent touch)
    {
        _speed = Vector2.Zero;
        _wheelWay += (Vertical ? -Vector2.UnitY : -Vector2.UnitX) * (touch.Wheel * WheelStep);
    }

    internal override void Made()
    {
        for (var i = 0; _content is null && i < Object.Children.Count; i++)
            _content = Object.Children[i].Get<UiRect>();
        if (_content is null)
            return;
        _content.Scrolls = Horizontal;
        if (_content is not { Dock: Edge.None, Fill: Edge.None } content)
            return;
        content.Dock = Horizontal && Vertical ? Edge.Top | Edge.Left : Vertical ? Edge.Top : Edge.Left;
        if (!Horizontal)
            content.Fill = Edge.X;
        else if (!Vertical)
            content.Fill = Edge.Y;
    }

    internal override void Left()
    {
        IsHeld = false;
        StopMovement();
    }

    protected override void OnLateUpdate()
    {
        if (Input.PointerDown && Pointer.IsOn(Object))
            StopMovement();
        var (offset, range) = (Offset, Range);
        if (IsHeld)
            Measure(offset);
        else if (HasEnds && range != _lastRange)
            Offset = Vector2.Clamp(offset, Vector2.Zero, range); // another content, or another size of it
        else if (Runs || HasEnds && Vector2.Clamp(offset, Vector2.Zero, range) != offset)
            Offset = Run(offset, range);
        _lastRange = range;
        offset = Offset;
        if (offset == _lastOffset)
            return;
        _lastOffset = offset;
        OnScrolled();
        Changed?.Invoke(NormalizedPosition);
    }

    /// <summary>The content has moved since the last frame.</summary>
    protected virtual void OnScrolled() { }

    private Rect? Area => _content.Alive() ? _content.Local.Through(_content.Object.LocalMatrix) : null;

    /// <summary>The speed of the last moments: a finger that rests before it lets go leaves the content at rest.</summary>
    private void Measure(Vector2 offset)
    {
        if (Time.RealDelta > 0 && !float.IsNaN(_lastOffset.X))
            _speed = Vector2.Lerp(_speed, (offset - _lastOffset) / Time.RealDelta, MathF.Min(1, Time.RealDelta * 20));
    }

    private Vector2 Run(Vector2 offset, Vector2 range)
    {
        var time = Time.RealDelta;
        var wheel = _wheelWay * (1 - MathF.Exp(-16 * time));
        _wheelWay = (_wheelWay - wheel) is var left && left.LengthSquared() < 0.25f ? Vector2.Zero : left;
        offset += wheel + _speed * time;
        _speed *= MathF.Pow(Slowdown, time);
        if (_speed.LengthSquared() < SlowestSpeed * SlowestSpeed)
            _speed = Vector2.Zero;
        if (!HasEnds)
            return offset;
        return new Vector2(Settle(offset.X, range.X, ref _speed.X, ref _wheelWay.X, time), Settle(offset.Y, range.Y, ref _speed.Y, ref _wheelWay.Y, time));
    }

    /// <summary>Beyond an end it is braked hard and drawn back.</summary>
    private float Settle(float at, float range, ref float speed, ref float wheel, float time)
    {
        var end = Math.Clamp(at, 0, range);
        if (at == end)
            return at;
        wheel = 0;
        speed *= MathF.Exp(-25 * time);
        at += (end - at) * (1 - MathF.Exp(-14 * time));
        if (Elastic && MathF.Abs(at - end) > 0.5f)
            return at;
        speed = 0;
        return end;
    }

    /// <summary>The further beyond the end, the harder it pulls.</summary>
    private float Stretch(float at, float range, float size)
    {
        var end = Math.Clamp(at, 0, range);
        var over = MathF.Abs(at - end);
        return !Elastic || over == 0 ? end : end + MathF.Sign(at - end) * (1 - 1 / (over * 0.55f / MathF.Max(1, size) + 1)) * size;
    }
}
