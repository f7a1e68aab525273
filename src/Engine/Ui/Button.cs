using System.Collections;
using System.Numerics;

namespace Emberwatch.Engine;

public enum ButtonState { Normal, Highlighted, Pressed, Selected, Disabled }

/// <summary>
/// Calls its handlers when it is clicked. If there is a sprite with the suffix "_pressed", shows that one while pressed and
/// moves the button's content down with it. Other buttons shrink slightly.
/// </summary>
[Needs(typeof(UiRect)), Needs(typeof(Image))]
public class Button : Component, IPointerDown, IPointerUp, IPointerClick, IPointerHover
{
    private const float SpringTime = 0.15f;
    private const float GivesWay = 0.94f;

    private Action? _listeners;
    private bool _interactable = true, _selected, _pressed, _over;
    private Sprite? _face, _twin, _shown;
    private Vector2? _restScale;

    /// <summary>Handler set by the template. <see cref="ClearClicks"/> doesn't remove it.</summary>
    public Action? Click { get; set; }

    /// <summary>If false, the button is disabled. Other components on its object still receive pointer events.</summary>
    public bool Interactable { get => _interactable; set { _interactable = value; Refresh(); } }

    /// <summary>Shows the button as selected, for tabs and lists.</summary>
    public bool Selected { get => _selected; set { _selected = value; Refresh(); } }

    public ButtonState State { get; private set; }

    /// <summary>Shown while the button is disabled. By default, the normal sprite is desaturated.</summary>
    public Sprite? DisabledSprite { get; set; }

    /// <summary>Vertical offset of the content, because the button's face is raised above the center of the sprite.</summary>
    public float FaceUp { get; set; } = 6;

    /// <summary>How far the content moves down while the button is pressed.</summary>
    public float PressDepth { get; set; } = 9;

    /// <summary>How far the button grows beyond its normal size when released, as a fraction. 0 turns off all scaling.</summary>
    public float Spring { get; set; } = 0.06f;

    /// <summary>Whether the button can be clicked: neither the button nor a <see cref="UiGroup"/> around it is disabled.</summary>
    public bool IsUsable => _interactable && Running && UiGroup.LetsUse(Object);

    public void AddClick(Action handler) => _listeners += handler;

    /// <summary>Removes all handlers added with <see cref="AddClick"/>.</summary>
    public void ClearClicks() => _listeners = null;

    /// <summary>Does the same as a click.</summary>
    public void Press()
    {
        if (!IsUsable)
            return;
        Clicked();
        var listeners = _listeners;
        Click?.Invoke();
        listeners?.Invoke();
    }

    /// <summary>Called for each click, before the handlers.</summary>
    protected virtual void Clicked() { }

    protected internal void Refresh(bool instant = false)
    {
        if (!Running)
            return;
        var state = !IsUsable ? ButtonState.Disabled
            : _pressed ? ButtonState.Pressed
            : _selected ? ButtonState.Selected
            : _over ? ButtonState.Highlighted
            : ButtonState.Normal;
        State = state;
        ShowState(state, instant);
    }

    /// <summary>Shows a state. Override this to change the button's appearance.</summary>
    protected virtual void ShowState(ButtonState state, bool instant)
    {
        var down = state == ButtonState.Pressed;
        if (Object.Get<Image>() is { } image)
        {
            FindFace(image);
            var sprite = down && _twin is not null ? _twin : state == ButtonState.Disabled ? DisabledSprite ?? _face : _face;
            if (image.Sprite != sprite)
                image.Sprite = sprite;
            _shown = sprite;
            image.Grey = state == ButtonState.Disabled && DisabledSprite is null ? 0.9f : 0;
            image.Flash = state == ButtonState.Highlighted ? 0.08f : 0;
            if (_twin is not null)
                Object.GetOrAdd<UiRect>().ContentShift = new Vector2(0, (down ? FaceUp - PressDepth : FaceUp) * image.Corner);
        }
        if (Spring <= 0)
            return;
        if (down)
        {
            _restScale ??= Object.LocalScale;
            Object.LocalScale = _restScale.Value * (_twin is null ? GivesWay : 1);
        }
        else if (instant)
            Rest();
        else if (_restScale is not null)
            StartRoutine(SpringBack());
    }

    /// <summary>Looks for the "_pressed" sprite again if game code has changed the button's sprite.</summary>
    private void FindFace(Image image)
    {
        if (image.Sprite == _shown && _face is not null)
            return;
        _face = image.Sprite;
        var twin = _face?.Name + "_pressed";
        _twin = _face is not null && Assets.HasSprite(twin) ? Assets.FindSprite(twin) : null;
    }

    private IEnumerator SpringBack()
    {
        var from = Object.LocalScale;
        for (var time = Time.RealDelta; time < SpringTime && _restScale is { } rest && !_pressed; time += Time.RealDelta)
        {
            var share = time / SpringTime;
            Object.LocalScale = Vector2.Lerp(from, rest, share) + rest * (Spring * MathF.Sin(share * MathF.PI));
            yield return null;
        }
        if (!_pressed)
            Rest();
    }

    private void Rest()
    {
        if (_restScale is { } rest)
            Object.LocalScale = rest;
        _restScale = null;
    }

    internal override void Joined() => Refresh(instant: true);

    internal override void Left()
    {
        _pressed = _over = false;
        Rest();
    }

    public virtual void OnPointerDown(PointerEvent touch)
    {
        _pressed = true;
        Refresh();
    }

    public virtual void OnPointerUp(PointerEvent touch)
    {
        _pressed = false;
        Refresh();
    }

    public virtual void OnPointerClick(PointerEvent touch) => Press();

    public virtual void OnPointerHover(bool over)
    {
        _over = over;
        Refresh();
    }
}
