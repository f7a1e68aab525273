using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>One finger, as the handlers of a touch see it. Reused for every touch: copy what you keep.</summary>
public sealed class PointerEvent
{
    /// <summary>Pixels of the screen, the origin at its lower left.</summary>
    public Vector2 Position { get; internal set; }

    /// <summary>Where the finger came down.</summary>
    public Vector2 PressPosition { get; internal set; }

    /// <summary>Way since the last event.</summary>
    public Vector2 Delta { get; internal set; }

    /// <summary>The finger went further than a tap does.</summary>
    public bool Dragging { get; internal set; }

    /// <summary>The finger is lifted where it came down: a click follows.</summary>
    public bool Clicks { get; internal set; }

    /// <summary>Turns of the wheel, up is positive.</summary>
    public float Wheel { get; internal set; }
}

/// <summary>
/// A component that wants fingers makes its whole rectangle touchable. Every handler on one object gets the event;
/// if there is none, the next object above is asked.
/// </summary>
public interface IPointerTarget
{
    /// <summary>Off, touches pass through as if the component were not there.</summary>
    bool WantsTouch => true;

    /// <summary>On, it is told when a finger comes down on something below it, and when that finger is lifted.</summary>
    bool HearsBelow => false;
}

public interface IPointerDown : IPointerTarget
{
    void OnPointerDown(PointerEvent touch);
}

/// <summary>Goes to the object that got the finger's coming down, wherever it is lifted.</summary>
public interface IPointerUp : IPointerTarget
{
    void OnPointerUp(PointerEvent touch);
}

/// <summary>The finger came down and was lifted over this object, and dragged nothing.</summary>
public interface IPointerClick : IPointerTarget
{
    void OnPointerClick(PointerEvent touch);
}

/// <summary>A mouse rests on the object or leaves it. Fingers never do.</summary>
public interface IPointerHover : IPointerTarget
{
    void OnPointerHover(bool over);
}

public interface IBeginDrag : IPointerTarget
{
    void OnBeginDrag(PointerEvent touch);
}

public interface IDrag : IPointerTarget
{
    void OnDrag(PointerEvent touch);

    /// <summary>Pixels that a finger may tremble before it drags this. What has to follow at once says 0.</summary>
    float DragThreshold => Pointer.DragThreshold;

    /// <summary>Whether a drag that begins in this direction is meant for it; if not, the next one above is asked.</summary>
    bool TakesDrag(Vector2 way) => true;
}

public interface IEndDrag : IPointerTarget
{
    void OnEndDrag(PointerEvent touch);
}

public interface IPointerWheel : IPointerTarget
{
    /// <summary>Off, it gets the wheel only if nobody above wants it.</summary>
    bool TakesWheel => true;

    void OnPointerWheel(PointerEvent touch);
}
