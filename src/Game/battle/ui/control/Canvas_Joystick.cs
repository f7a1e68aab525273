using System.Numerics;

namespace HVT;

/// <summary>The joystick comes up wherever the thumb lands. Any push walks at full speed.</summary>
[ResourcePath("UI/Ingame/Canvas_Joystick")]
public sealed class Canvas_Joystick : UiView, IPointerDown, IPointerUp, IDrag
{
    private Vector2 _downPos;

    public SceneObject handleBg = null!;
    public SceneObject handle = null!;

    /// <summary>How far the knob can be pulled, in pixels.</summary>
    public float handleRadius = 100;

    float IDrag.DragThreshold => 0;

    /// <summary>Beneath all other screens, so that it gets only what nobody else wants.</summary>
    public override void OnShow() => Object.MoveToFirst();

    public void OnPointerDown(PointerEvent touch)
    {
        _downPos = touch.Position;
        SetHandleActive(true);
        handleBg.Position = _downPos;
        SetDirection(Vector2.Zero);
    }

    public void OnDrag(PointerEvent touch)
    {
        var offset = touch.Position - _downPos;
        if (offset.Length() is var length && length > handleRadius)
            offset *= handleRadius / length;
        SetDirection(offset);
    }

    public void OnPointerUp(PointerEvent touch) => Release();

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

    /// <summary>A finger that is still down when the battle ends must not steer the next hero.</summary>
    protected override void OnDisable() => Release();

    private void Release()
    {
        PlayerInput.move_joystick = Vector2.Zero;
        SetHandleActive(false);
    }
}
