using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Sends mouse and touch input to UI objects: the frontmost object at the pointer's position receives the event. A drag cancels
/// the click, so that the player can scroll a list by dragging one of its buttons. Code that reads <see cref="Input"/> directly
/// must check <see cref="WasPressedOnUi"/>.
/// </summary>
public static class Pointer
{
    /// <summary>Distance in pixels that the pointer has to move to start a drag.</summary>
    public const float DragThreshold = 12;

    /// <summary>
    /// Seconds after a click during which no other object at that position can be clicked: the player hasn't seen it yet.
    /// </summary>
    private const float ClickBlockTime = 0.26f;

    private enum Event { Down, Up, Click, HoverEnter, HoverExit, BeginDrag, Drag, EndDrag, Wheel, WheelFallback }

    private static readonly Action<Component, Event> s_dispatch = Dispatch;
    private static readonly PointerEvent s_event = new();
    private static Target s_hitTarget, s_pressTarget, s_clickTarget, s_lastClickTarget, s_dragTarget, s_hoverTarget;
    private static Vector2 s_lastPosition;
    private static double s_lastClickTime, s_clicksBlockedUntil; // real time, in seconds

    /// <summary>Scale of the pressed object before it was pressed.</summary>
    private static Vector2 s_scaleBeforePress;

    private static readonly List<(Target Parent, Component Component)> s_pressedParents = [];

    static Pointer()
    {
        _ = Input.PointerPosition; // registers Input first, in its static constructor: callbacks run in the order of registration
        GameLoop.AddCallback(FramePhase.Input, Update);
    }

    /// <summary>Whether the last press of the pointer hit a UI object that still exists.</summary>
    public static bool WasPressedOnUi => s_hitTarget.Object is not null;

    /// <summary>Whether the last press of the pointer hit an object or one of its descendants.</summary>
    public static bool WasPressedOn(SceneObject target) => IsWithin(s_hitTarget.Object, target);

    /// <summary>Whether the pointer would hit an object at a point. False if something covers it there.</summary>
    public static bool CanHit(SceneObject target, Vector2 point) => IsWithin(Canvas.HitTest(point), target);

    private static bool IsWithin(SceneObject? current, SceneObject ancestor)
    {
        for (; current is not null; current = current.Parent)
            if (current == ancestor)
                return true;
        return false;
    }

    /// <summary>Ignores clicks for some seconds. Call it when something appears that the player can't have meant to click.</summary>
    public static void BlockClicks(float seconds) => s_clicksBlockedUntil = Math.Max(s_clicksBlockedUntil, Time.ExactRealNow + seconds);

    public static bool AreClicksBlocked => Time.ExactRealNow < s_clicksBlockedUntil;

    /// <summary>Runs the static constructor, which adds the pointer's update to the game loop.</summary>
    internal static void Watch() { }

    /// <summary>Clears the times of past clicks. Called when the clocks are reset to 0.</summary>
    internal static void Reset() => s_lastClickTime = s_clicksBlockedUntil = double.NegativeInfinity;

    private static void Update()
    {
        var moved = Input.PointerPosition != s_lastPosition;
        s_event.Position = Input.PointerPosition;
        s_lastPosition = Input.PointerPosition;
        // If the last clicked button was hidden, treat it like a new button when it reappears: ignore accidental clicks on it.
        if (s_lastClickTarget.Object is null)
            s_lastClickTarget = default;
        if (Input.WasPointerPressed)
            Press();
        else if (moved && (Input.IsPointerHeld || Input.WasPointerReleased))
            Move();
        if (Input.WasPointerReleased)
            Release();
        else if (!Input.IsPointerHeld && moved)
            UpdateHover(FindHandler(Canvas.HitTest(s_event.Position), Event.HoverEnter));
        if (Input.WheelSteps == 0)
            return;
        s_event.WheelSteps = Input.WheelSteps;
        var hit = Canvas.HitTest(s_event.Position);
        Send(FindHandler(hit, Event.Wheel) is { Object: not null } handler ? handler : FindHandler(hit, Event.WheelFallback), Event.Wheel);
    }

    private static void Press()
    {
        s_event.Dragging = s_event.IsClick = false;
        s_hitTarget = new Target(Canvas.HitTest(s_event.Position));
        if (ScrollView.IsScrollingFast(s_hitTarget.Object))
            BlockClicks(0.3f); // the player wants to stop the moving list, not to click what happens to be under the pointer
        s_pressTarget = FindHandler(s_hitTarget.Object, Event.Down);
        s_clickTarget = FindHandler(s_hitTarget.Object, Event.Click);
        if (s_clickTarget.Object is { } clicked && !IsIntentional(clicked))
            s_pressTarget = s_clickTarget = default;
        s_scaleBeforePress = s_clickTarget.Object?.LocalScale ?? default;
        s_dragTarget = default;
        s_event.PressPosition = s_event.Position;
        Send(s_pressTarget, Event.Down);
        NotifyParentsOfPress();
    }

    /// <summary>
    /// Whether the player can have clicked this object on purpose. False if another object at the same position was clicked a
    /// moment ago. List cells are exempt, so that players can click through a list quickly.
    /// </summary>
    private static bool IsIntentional(SceneObject target) => !AreClicksBlocked && (Time.ExactRealNow - s_lastClickTime >= ClickBlockTime || target == s_lastClickTarget.Object
        || target.Get<ListCell>() is not null || Vector2.Distance(s_event.Position, s_event.PressPosition) >= 2 * DragThreshold);

    private static void Move()
    {
        if (s_event.Dragging)
        {
            Send(s_dragTarget, Event.Drag);
            return;
        }
        var movement = s_event.Position - s_event.PressPosition;
        if (FindDragHandler(s_hitTarget.Object, movement) is not { Object: not null } target)
            return;
        s_dragTarget = target;
        s_event.Dragging = true;
        s_clickTarget = default;
        if (s_pressTarget.Object != s_dragTarget.Object)
        {
            Send(s_pressTarget, Event.Up);
            s_pressTarget = default;
        }
        Send(s_dragTarget, Event.BeginDrag);
        Send(s_dragTarget, Event.Drag);
    }

    private static void Release()
    {
        var (pressed, clicked, dragged) = (s_pressTarget, s_clickTarget, s_dragTarget);
        s_pressTarget = s_clickTarget = s_dragTarget = default;
        s_event.IsClick = clicked.Object is { } it && IsUnderPointer(it);
        Send(pressed, Event.Up);
        NotifyParentsOfRelease();
        if (s_event.IsClick)
        {
            (s_lastClickTarget, s_lastClickTime) = (clicked, Time.ExactRealNow);
            Send(clicked, Event.Click);
        }
        Send(dragged, Event.EndDrag);
    }

    /// <summary>
    /// Whether the pointer is still on the pressed object. Hit-tests it at its original size, because pressed buttons shrink.
    /// </summary>
    private static bool IsUnderPointer(SceneObject target)
    {
        var size = target.LocalScale;
        target.LocalScale = s_scaleBeforePress;
        var found = FindHandler(Canvas.HitTest(s_event.Position), Event.Click).Object;
        target.LocalScale = size;
        return found == target;
    }

    private static void UpdateHover(Target target)
    {
        if (target.Object == s_hoverTarget.Object)
            return;
        var previous = s_hoverTarget;
        s_hoverTarget = target;
        Send(previous, Event.HoverExit);
        Send(target, Event.HoverEnter);
    }

    private static Target FindHandler(SceneObject? from, Event kind)
    {
        for (var current = from; current is not null; current = current.Parent)
            for (var i = 0; i < current.Components.Count; i++)
                if (current.Components[i] is { IsRunning: true } component && Handles(component, kind))
                    return new Target(current);
        return default;
    }

    private static Target FindDragHandler(SceneObject? from, Vector2 movement)
    {
        for (var current = from; current is not null; current = current.Parent)
            for (var i = 0; i < current.Components.Count; i++)
                if (current.Components[i] is { IsRunning: true } component && component is IDrag drag && movement.Length() >= drag.DragThreshold && drag.AcceptsDrag(movement))
                    return new Target(current);
        return default;
    }

    /// <summary>Notifies ancestors that listen to presses on their children, such as a carousel whose cards are buttons.</summary>
    private static void NotifyParentsOfPress()
    {
        s_pressedParents.Clear();
        for (var current = s_hitTarget.Object; current is not null; current = current.Parent)
            for (var i = 0; current != s_pressTarget.Object && i < current.Components.Count; i++)
                if (current.Components[i] is { IsRunning: true } component && component is IPointerTarget { ReceivesChildPresses: true })
                {
                    s_pressedParents.Add((new Target(current), component));
                    ExceptionGuard.Run(component, Event.Down, s_dispatch);
                }
    }

    /// <summary>
    /// Notifies the same ancestors as <see cref="NotifyParentsOfPress"/>, even if the pressed object has another parent now.
    /// </summary>
    private static void NotifyParentsOfRelease()
    {
        foreach (var (parent, component) in s_pressedParents)
            if (parent.Object is not null && component.IsRunning)
                ExceptionGuard.Run(component, Event.Up, s_dispatch);
        s_pressedParents.Clear();
    }

    /// <summary>
    /// Whether a component handles an event. Components with <see cref="IPointerUp"/> handle presses as well, because only the
    /// object that received the press is notified of the release.
    /// </summary>
    private static bool Handles(Component component, Event kind) => kind switch
    {
        Event.Down => component is IPointerDown or IPointerUp,
        Event.Click => component is IPointerClick,
        Event.HoverEnter => component is IPointerHover,
        Event.Wheel => component is IPointerWheel { AcceptsWheel: true },
        _ => component is IPointerWheel,
    };

    private static void Send(Target to, Event kind)
    {
        if (to.Object is not { } receiver)
            return;
        for (var i = 0; i < receiver.Components.Count && to.Object is not null; i++)
            if (receiver.Components[i] is { IsRunning: true } component)
                ExceptionGuard.Run(component, kind, s_dispatch);
    }

    private static void Dispatch(Component component, Event kind)
    {
        switch (kind)
        {
            case Event.Down:
                (component as IPointerDown)?.OnPointerDown(s_event);
                break;
            case Event.Up:
                (component as IPointerUp)?.OnPointerUp(s_event);
                break;
            case Event.Click:
                (component as IPointerClick)?.OnPointerClick(s_event);
                break;
            case Event.HoverEnter:
                (component as IPointerHover)?.OnHoverChanged(true);
                break;
            case Event.HoverExit:
                (component as IPointerHover)?.OnHoverChanged(false);
                break;
            case Event.BeginDrag:
                (component as IBeginDrag)?.OnBeginDrag(s_event);
                break;
            case Event.Drag:
                (component as IDrag)?.OnDrag(s_event);
                break;
            case Event.EndDrag:
                (component as IEndDrag)?.OnEndDrag(s_event);
                break;
            case Event.Wheel:
                (component as IPointerWheel)?.OnPointerWheel(s_event);
                break;
        }
    }

    /// <summary>
    /// Reference to a scene object that becomes null when the object is destroyed, deactivated or reused by a pool.
    /// </summary>
    private readonly struct Target(SceneObject? target)
    {
        private readonly int _generation = target?.Generation ?? 0;

        public SceneObject? Object => target is { IsDestroyed: false, Active: true } && target.Generation == _generation ? target : null;
    }
}
