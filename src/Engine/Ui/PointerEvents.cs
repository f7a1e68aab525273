using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>State of the mouse pointer or touch. The instance is reused for all events: copy what you keep.</summary>
public sealed class PointerEvent
{
    /// <summary>In screen pixels from the lower left corner.</summary>
    public Vector2 Position { get; internal set; }

    public Vector2 PressPosition { get; internal set; }

    /// <summary>Whether the pointer has moved far enough to start a drag.</summary>
    public bool Dragging { get; internal set; }

    /// <summary>Whether the press was a click. Only known when the pointer is released; false until then.</summary>
    public bool IsClick { get; internal set; }

    /// <summary>Steps of the mouse wheel, positive for up.</summary>
    public float WheelSteps { get; internal set; }
}

/// <summary>
/// Base interface of all pointer event handlers. Their hit area is the whole rectangle of their object. Events go to the
/// frontmost object under the pointer, and bubble up to the nearest ancestor with a handler.
/// </summary>
public interface IPointerTarget
{
    /// <summary>If false, pointer events ignore this component and can reach objects behind it.</summary>
    bool CanReceivePointer => true;

    /// <summary>Whether the component is also notified when the pointer is pressed and released on its children.</summary>
    bool ReceivesChildPresses => false;
}

public interface IPointerDown : IPointerTarget
{
    void OnPointerDown(PointerEvent pointer);
}

/// <summary>Called on the object that was pressed, wherever the pointer is released.</summary>
public interface IPointerUp : IPointerTarget
{
    void OnPointerUp(PointerEvent pointer);
}

/// <summary>Called when the pointer is pressed and released on the same object, without a drag.</summary>
public interface IPointerClick : IPointerTarget
{
    void OnPointerClick(PointerEvent pointer);
}

/// <summary>Called when the mouse pointer enters or leaves an object. Not for touch input.</summary>
public interface IPointerHover : IPointerTarget
{
    void OnHoverChanged(bool isOver);
}

public interface IBeginDrag : IPointerTarget
{
    void OnBeginDrag(PointerEvent pointer);
}

public interface IDrag : IPointerTarget
{
    void OnDrag(PointerEvent pointer);

    /// <summary>Distance in pixels that the pointer has to move to start a drag. 0: starts immediately.</summary>
    float DragThreshold => Pointer.DragThreshold;

    /// <summary>Whether to accept a drag that starts in this direction. If false, a parent can accept it.</summary>
    bool AcceptsDrag(Vector2 movement) => true;
}

public interface IEndDrag : IPointerTarget
{
    void OnEndDrag(PointerEvent pointer);
}

public interface IPointerWheel : IPointerTarget
{
    /// <summary>Whether this component accepts wheel events. If false, it only receives those that no parent accepts.</summary>
    bool AcceptsWheel => true;

    void OnPointerWheel(PointerEvent pointer);
}
