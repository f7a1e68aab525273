using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Sends mouse and touch input to UI objects. The frontmost object at the pointer's position receives it; the world behind
/// the UI must check <see cref="OverUi"/>. A drag cancels the press, so that lists can be scrolled by their buttons.
/// </summary>
public static class Pointer
{
    /// <summary>Distance in pixels that the pointer has to move to start a drag.</summary>
    public const float DragThreshold = 12;

    /// <summary>Seconds after a click before another object at that position can be clicked: the player must see it first.</summary>
    private const float Glance = 0.26f;

    private enum Event { Down, Up, Click, HoverOn, HoverOff, BeginDrag, Drag, EndDrag, Wheel, WheelLeft }

    private static readonly Action<Component, Event> s_call = Call;
    private static readonly PointerEvent s_touch = new();
    private static Target s_hit, s_pressed, s_clicked, s_again, s_dragged, s_hovered;
    private static Vector2 s_last;
    private static double s_clickedAt, s_blindUntil; // real time, in seconds

    /// <summary>Scale of the pressed object before it was pressed.</summary>
    private static Vector2 s_size;

    private static readonly List<(Target Where, Component It)> s_above = [];

    static Pointer()
    {
        _ = Input.Pointer; // initializes Input first, so that it is updated before this class
        Loop.On(Phase.Input, Turn);
    }

    /// <summary>Whether the pointer was pressed on the UI. Valid until the end of the frame in which it is released.</summary>
    public static bool OverUi => s_hit.Object is not null;

    /// <summary>Whether the pointer was pressed on an object or one of its descendants.</summary>
    public static bool IsOn(SceneObject it) => IsWithin(s_hit.Object, it);

    /// <summary>Whether the pointer would hit an object at a point. False if something covers it there.</summary>
    public static bool Reaches(SceneObject it, Vector2 point) => IsWithin(Canvas.HitTest(point), it);

    private static bool IsWithin(SceneObject? at, SceneObject it)
    {
        for (; at is not null; at = at.Parent)
            if (at == it)
                return true;
        return false;
    }

    /// <summary>Ignores clicks for some seconds, because something has appeared that the player can't have meant to click.</summary>
    public static void Ignore(float seconds) => s_blindUntil = Math.Max(s_blindUntil, Time.ExactReal + seconds);

    public static bool Ignores => Time.ExactReal < s_blindUntil;

    internal static void Watch() { }

    /// <summary>Clears the times of past clicks. Called when the clocks are reset to 0.</summary>
    internal static void Forget() => s_clickedAt = s_blindUntil = double.NegativeInfinity;

    private static void Turn()
    {
        var moved = Input.Pointer != s_last;
        s_touch.Position = Input.Pointer;
        s_touch.Delta = Input.Pointer - s_last;
        s_last = Input.Pointer;
        if (s_again.Object is null)
            s_again = default; // a button that was hidden counts as a new one when it is shown again
        if (Input.PointerDown)
            Press();
        else if (moved && (Input.PointerHeld || Input.PointerUp))
            Move();
        if (Input.PointerUp)
            Release();
        else if (!Input.PointerHeld && moved)
            Hover(Find(Canvas.HitTest(s_touch.Position), Event.HoverOn));
        if (Input.Wheel == 0)
            return;
        s_touch.Wheel = Input.Wheel;
        var under = Canvas.HitTest(s_touch.Position);
        Send(Find(under, Event.Wheel) is { Object: not null } taker ? taker : Find(under, Event.WheelLeft), Event.Wheel);
    }

    private static void Press()
    {
        s_touch.Dragging = s_touch.Clicks = false;
        s_hit = new Target(Canvas.HitTest(s_touch.Position));
        if (ScrollView.RunsUnder(s_hit.Object))
            Ignore(0.3f); // the player wants to stop the moving list, not to click what happens to be under the pointer
        s_pressed = Find(s_hit.Object, Event.Down);
        s_clicked = Find(s_hit.Object, Event.Click);
        if (s_clicked.Object is { } it && !IsMeant(it))
            s_pressed = s_clicked = default;
        s_size = s_clicked.Object?.LocalScale ?? default;
        s_dragged = default;
        s_touch.PressPosition = s_touch.Position;
        Send(s_pressed, Event.Down);
        TellAbove();
    }

    /// <summary>
    /// Whether the player can have meant to click this object. False if something else was clicked at the same position a moment
    /// ago. List cells are exempt: players click through lists without looking.
    /// </summary>
    private static bool IsMeant(SceneObject it) => !Ignores && (Time.ExactReal - s_clickedAt >= Glance || it == s_again.Object
        || it.Get<ListCell>() is not null || Vector2.Distance(s_touch.Position, s_touch.PressPosition) >= 2 * DragThreshold);

    private static void Move()
    {
        if (s_touch.Dragging)
        {
            Send(s_dragged, Event.Drag);
            return;
        }
        var way = s_touch.Position - s_touch.PressPosition;
        if (FindDrag(s_hit.Object, way) is not { Object: not null } target)
            return;
        s_dragged = target;
        s_touch.Dragging = true;
        s_clicked = default;
        if (s_pressed.Object != s_dragged.Object)
        {
            Send(s_pressed, Event.Up);
            s_pressed = default;
        }
        Send(s_dragged, Event.BeginDrag);
        Send(s_dragged, Event.Drag);
    }

    private static void Release()
    {
        var (pressed, clicked, dragged) = (s_pressed, s_clicked, s_dragged);
        s_pressed = s_clicked = s_dragged = default;
        s_touch.Clicks = clicked.Object is { } it && IsUnderFinger(it);
        Send(pressed, Event.Up);
        TellAboveOfLifting();
        if (s_touch.Clicks)
        {
            (s_again, s_clickedAt) = (clicked, Time.ExactReal);
            Send(clicked, Event.Click);
        }
        Send(dragged, Event.EndDrag);
    }

    /// <summary>Whether the pointer is still on the pressed object. Tests its original scale, because pressed buttons shrink.</summary>
    private static bool IsUnderFinger(SceneObject it)
    {
        var size = it.LocalScale;
        it.LocalScale = s_size;
        var found = Find(Canvas.HitTest(s_touch.Position), Event.Click).Object;
        it.LocalScale = size;
        return found == it;
    }

    private static void Hover(Target over)
    {
        if (over.Object == s_hovered.Object)
            return;
        var before = s_hovered;
        s_hovered = over;
        Send(before, Event.HoverOff);
        Send(over, Event.HoverOn);
    }

    private static Target Find(SceneObject? from, Event what)
    {
        for (var at = from; at is not null; at = at.Parent)
            for (var i = 0; i < at.Components.Count; i++)
                if (at.Components[i] is { Running: true } it && Handles(it, what))
                    return new Target(at);
        return default;
    }

    private static Target FindDrag(SceneObject? from, Vector2 way)
    {
        for (var at = from; at is not null; at = at.Parent)
            for (var i = 0; i < at.Components.Count; i++)
                if (at.Components[i] is { Running: true } it && it is IDrag drag && way.Length() >= drag.DragThreshold && drag.TakesDrag(way))
                    return new Target(at);
        return default;
    }

    /// <summary>Notifies ancestors that listen to presses on their children, such as a carousel whose cards are buttons.</summary>
    private static void TellAbove()
    {
        s_above.Clear();
        for (var at = s_hit.Object; at is not null; at = at.Parent)
            for (var i = 0; at != s_pressed.Object && i < at.Components.Count; i++)
                if (at.Components[i] is { Running: true } it && it is IPointerTarget { HearsBelow: true })
                {
                    s_above.Add((new Target(at), it));
                    Guard.Run(it, Event.Down, s_call);
                }
    }

    /// <summary>Notifies the same components of the release, even if the pressed object has a different parent now.</summary>
    private static void TellAboveOfLifting()
    {
        foreach (var (where, it) in s_above)
            if (where.Object is not null && it.Running)
                Guard.Run(it, Event.Up, s_call);
        s_above.Clear();
    }

    /// <summary>Whether a component handles an event. For a press, a handler for the release is enough.</summary>
    private static bool Handles(Component it, Event what) => what switch
    {
        Event.Down => it is IPointerDown or IPointerUp,
        Event.Click => it is IPointerClick,
        Event.HoverOn => it is IPointerHover,
        Event.Wheel => it is IPointerWheel { TakesWheel: true },
        _ => it is IPointerWheel,
    };

    private static void Send(Target to, Event what)
    {
        if (to.Object is not { } it)
            return;
        for (var i = 0; i < it.Components.Count && to.Object is not null; i++)
            if (it.Components[i] is { Running: true } component)
                Guard.Run(component, what, s_call);
    }

    private static void Call(Component it, Event what)
    {
        switch (what)
        {
            case Event.Down:
                (it as IPointerDown)?.OnPointerDown(s_touch);
                break;
            case Event.Up:
                (it as IPointerUp)?.OnPointerUp(s_touch);
                break;
            case Event.Click:
                (it as IPointerClick)?.OnPointerClick(s_touch);
                break;
            case Event.HoverOn:
                (it as IPointerHover)?.OnPointerHover(true);
                break;
            case Event.HoverOff:
                (it as IPointerHover)?.OnPointerHover(false);
                break;
            case Event.BeginDrag:
                (it as IBeginDrag)?.OnBeginDrag(s_touch);
                break;
            case Event.Drag:
                (it as IDrag)?.OnDrag(s_touch);
                break;
            case Event.EndDrag:
                (it as IEndDrag)?.OnEndDrag(s_touch);
                break;
            case Event.Wheel:
                (it as IPointerWheel)?.OnPointerWheel(s_touch);
                break;
        }
    }

    /// <summary>Reference to an object that returns null once the object is destroyed, inactive or reused by a pool.</summary>
    private readonly struct Target(SceneObject? it)
    {
        private readonly int _use = it?.UseNumber ?? 0;

        public SceneObject? Object => it is { IsDestroyed: false, Active: true } && it.UseNumber == _use ? it : null;
    }
}
