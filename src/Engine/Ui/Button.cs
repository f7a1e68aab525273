using System.Collections;
using System.Numerics;

namespace Emberwatch.Engine;

public enum ButtonState { Normal, Highlighted, Pressed, Selected, Disabled }

/// <summary>
/// Calls its handlers when it is tapped. A sprite that has a twin named "…_pressed" is swapped for it while a finger
/// is down, and everything on the button goes down with the face; other buttons give way a little.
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

    /// <summary>What the template wires. It stays when game code changes its own handlers.</summary>
    public Action? Click { get; set; }

    /// <summary>Off, taps do nothing; other components on the object still hear of the finger.</summary>
    public bool Interactable { get => _interactable; set { _interactable = value; Refresh(); } }

    /// <summary>Keeps the look of a chosen one, for tabs and lists.</summary>
    public bool Selected { get => _selected; set { _selected = value; Refresh(); } }

    public ButtonState State { get; private set; }

    /// <summary>Shown while the button can't be used. Without one its colours fade.</summary>
    public Sprite? DisabledSprite { get; set; }

    /// <summary>How far the middle of the face lies above the middle of the sprite, in its units. Only for sprites with a pressed twin.</summary>
    public float FaceUp { get; set; } = 6;

    /// <summary>How far the face goes down when pressed.</summary>
    public float PressDepth { get; set; } = 9;

    /// <summary>How far the button swells when it is let go; 0 keeps its size at all times.</summary>
    public float Spring { get; set; } = 0.06f;

    /// <summary>Whether a tap would do something: here and in all groups around.</summary>
    public bool IsUsable => _interactable && Running && UiGroup.LetsUse(Object);

    public void AddClick(Action handler) => _listeners += handler;

    /// <summary>Drops the handlers that were added while the game ran, not the template's.</summary>
    public void ClearClicks() => _listeners = null;

    /// <summary>Does what a tap does.</summary>
    public void Press()
    {
        if (!IsUsable)
            return;
        Clicked();
        var listeners = _listeners;
        Click?.Invoke();
        listeners?.Invoke();
    }

    /// <summary>For widgets that are buttons and more; runs before the handlers.</summary>
    protected virtual void Clicked() { }

    /// <summary>Brings the look up to date with what is known of the finger and of being usable.</summary>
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

    /// <summary>Shows a state. Replace it to let the button answer in another way.</summary>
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

    /// <summary>Game code gives buttons other sprites at any time; whatever is not ours is the new face.</summary>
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
