using System.Collections;
using System.Numerics;

namespace HVT;

/// <summary>Makes a list snap to the item nearest to the center, and reports that item's index.</summary>
public sealed class ScrollPositioner : Component, IPointerDown, IPointerUp, IBeginDrag, IPointerWheel
{
    private const float SnapSeconds = 0.1f;

    public ScrollView scroll = null!;

    /// <summary>The selected item stops at the position of this object.</summary>
    public SceneObject center = null!;

    /// <summary>Speed below which the list snaps to an item, in pixels per second.</summary>
    public float stopVelocity = 300;

    private List<SceneObject> _items = [];
    private bool _isStopping, _isPointerDown, _isMoving;

    /// <summary>
    /// Lets the list receive the presses on its items. Most items are buttons, which would otherwise consume the press.
    /// </summary>
    public bool ReceivesChildPresses => true;

    public int CurrentItemIndex { get; set; }

    public event Action? OnStartMove;

    public event Action<int>? OnStopMove;

    public Vector2 ScrollNormalizedPosition { get => scroll.NormalizedPosition; set => scroll.NormalizedPosition = value; }

    public void SetItems(List<SceneObject> items) => _items = items;

    /// <summary>Scrolls to an item. With a duration of 0, jumps there.</summary>
    public void SetScroll(int itemIndex, float duration) => StartCoroutine(coSetScroll(itemIndex, duration));

    public void OnPointerDown(PointerEvent pointer)
    {
        _isPointerDown = true;
        if (_isMoving)
            Stop();
        SetState_Move();
    }

    public void OnPointerUp(PointerEvent pointer)
    {
        _isPointerDown = false;
        if (!_isStopping && IsBelowStopVelocity)
            Stop();
    }

    public void OnBeginDrag(PointerEvent pointer)
    {
        if (_isStopping)
        {
            StopSnapping();
            _isStopping = false;
        }
        SetState_Move();
    }

    /// <summary>Moves to the next item in the direction of the wheel.</summary>
    public void OnPointerWheel(PointerEvent pointer)
    {
        var direction = (scroll.Vertical ? Vector2.UnitY : -Vector2.UnitX) * MathF.Sign(pointer.WheelSteps);
        var (next, minDistance) = (CalcCenterItem(), float.MaxValue);
        for (var i = 0; i < _items.Count; i++)
            if (Vector2.Dot(_items[i].Position - center.Position, direction) is > 20 and var distance && distance < minDistance)
                (next, minDistance) = (i, distance);
        StopSnapping();
        if (next >= 0)
            SetScroll(next, 2 * SnapSeconds);
    }

    protected override void OnCreate() => scroll.Changed += _ => OnScrollChanged();

    private bool IsBelowStopVelocity => scroll.Velocity.Length() < stopVelocity;

    private void OnScrollChanged()
    {
        if (!_isPointerDown && !scroll.IsDragging && !_isStopping && _isMoving && IsBelowStopVelocity)
            Stop();
    }

    private void SetState_Move()
    {
        if (_isMoving)
            return;
        _isMoving = true;
        OnStartMove?.Invoke();
    }

    private void SetState_Stop(int index)
    {
        if (!_isMoving)
            return;
        _isMoving = false;
        OnStopMove?.Invoke(index);
    }

    private void Stop()
    {
        StopSnapping();
        var index = CalcCenterItem();
        if (index < 0)
            _isMoving = _isStopping = false; // an empty list has no item to snap to
        else
            StartCoroutine(coSetScroll(index, SnapSeconds));
    }

    private void StopSnapping()
    {
        StopAllCoroutines();
        Tween.Kill(this);
    }

    private int CalcCenterItem()
    {
        var (nearest, minDistance) = (-1, float.MaxValue);
        for (var i = 0; i < _items.Count; i++)
            if (Vector2.Distance(_items[i].Position, center.Position) is var distance && distance < minDistance)
                (nearest, minDistance) = (i, distance);
        return nearest;
    }

    private Vector2 GetNormalizedValue(int index)
    {
        var content = scroll.Content!;
        var itemPosition = content.Object.ToLocal(_items[index].Position) - content.Local.Min;
        var halfViewport = scroll.Viewport.Size / 2;
        return new Vector2(Normalize(itemPosition.X, content.Width, halfViewport.X), Normalize(itemPosition.Y, content.Height, halfViewport.Y));

        static float Normalize(float position, float length, float half) => position <= half ? 0 : position >= length - half ? 1 : (position - half) / (length - 2 * half);
    }

    private IEnumerator coSetScroll(int index, float duration)
    {
        var target = GetNormalizedValue(index);
        _isStopping = true;
        scroll.StopMovement();
        if (duration > 0)
        {
            SetState_Move();
            Tween.Value(ScrollNormalizedPosition, target, it => ScrollNormalizedPosition = it).WithDuration(duration).BindTo(Object).WithId(this);
            yield return Wait.Seconds(duration);
        }
        ScrollNormalizedPosition = target;
        CurrentItemIndex = index;
        scroll.StopMovement();
        _isStopping = false;
        SetState_Stop(index);
    }
}

/// <summary>A scroll view with events for the start and end of a drag. Currently unused.</summary>
public sealed class ScrollRect_Custom : ScrollView
{
    public bool Dragging { get; set; }

    public event Action? BeginDrag;

    public event Action? EndDrag;

    public override void OnBeginDrag(PointerEvent pointer)
    {
        base.OnBeginDrag(pointer);
        Dragging = true;
        BeginDrag?.Invoke();
    }

    public override void OnEndDrag(PointerEvent pointer)
    {
        base.OnEndDrag(pointer);
        Dragging = false;
        EndDrag?.Invoke();
    }
}

/// <summary>Converts heights within the content to normalized scroll positions. Currently unused.</summary>
public sealed class ScrollNormalizeValueCalculator(float screenHeight, float contentsHeight)
{
    public float ItemIntervalToNormalizedValue(float itemHeightInterval) => itemHeightInterval / (contentsHeight - screenHeight);

    public float HeightToNormalizedValue(float itemHeight)
    {
        var half = screenHeight * 0.5f;
        return itemHeight <= half ? 0 : itemHeight >= contentsHeight - half ? 1 : (itemHeight - half) / (contentsHeight - 2 * half);
    }
}

/// <summary>Raises an event when children of the object are added, removed or reordered. Currently unused.</summary>
public sealed class TransformChildrenChangedListener : Component
{
    public event Action? onTransformChildrenChanged;

    public static void ListenFrom(SceneObject transform, Action action) =>
        transform.GetOrAdd<TransformChildrenChangedListener>().onTransformChildrenChanged += action;

    protected override void OnChildrenChanged() => onTransformChildrenChanged?.Invoke();
}
