using System.Numerics;

namespace HVT;

/// <summary>A floating joystick: appears where the player touches the screen. The hero always walks at full speed.</summary>
[ResourcePath("UI/Ingame/Canvas_Joystick")]
public sealed class Canvas_Joystick : UiView, IPointerDown, IPointerUp, IDrag
{
    private Vector2 _downPos;

    public SceneObject handleBg = null!;
    public SceneObject handle = null!;

    /// <summary>Maximum distance of the knob from the center, in pixels.</summary>
    public float handleRadius = 100;

    float IDrag.DragThreshold => 0;

    /// <summary>Moves the joystick behind all other views, so that it only gets touches that they don't handle.</summary>
    public override void OnShow() => Object.SetAsFirstSibling();

    public void OnPointerDown(PointerEvent pointer)
    {
        _downPos = pointer.Position;
        SetHandleActive(true);
        handleBg.Position = _downPos;
        SetDirection(Vector2.Zero);
    }

    public void OnDrag(PointerEvent pointer)
    {
        var offset = pointer.Position - _downPos;
        if (offset.Length() is var length && length > handleRadius)
            offset *= handleRadius / length;
        SetDirection(offset);
    }

    public void OnPointerUp(PointerEvent pointer) => Release();

    public void SetHandleActive(bool active)
    {
        handleBg.SetActive(active);
        handle.SetActive(active);
    }

    public void SetDirection(Vector2 direction)
    {
        handle.Position = _downPos + direction;
        PlayerInput.move_joystick = direction;
    }

    protected override void OnStart() => SetHandleActive(false);

    /// <summary>
    /// Releases the joystick. Otherwise, a touch held beyond the end of the battle would move the hero in the next one.
    /// </summary>
    protected override void OnDisable() => Release();

    private void Release()
    {
        PlayerInput.move_joystick = Vector2.Zero;
        SetHandleActive(false);
    }
}
