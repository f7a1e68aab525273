using System.Collections;
using System.Numerics;

namespace Emberwatch.Engine;

public enum ButtonState { Normal, Highlighted, Pressed, Selected, Disabled }

/// <summary>
/// A clickable button. If its sprite has a variant with the suffix "_pressed", a press shows that variant and moves the
/// content of the button down. Buttons without such a variant shrink slightly while pressed.
/// </summary>
[RequireComponent(typeof(UiRect)), RequireComponent(typeof(Image))]
public class Button : Component, IPointerDown, IPointerUp, IPointerClick, IPointerHover
{
    private const float BounceDuration = 0.15f;
    private const float PressedScale = 0.94f;
    private const float FaceOffset = 6; // pixels by which the label is raised: the button's face is above the center of the sprite
    private const float PressDepth = 9; // pixels by which the content moves down while the button is pressed

    private Action? _clickHandlers;
    private bool _isInteractable = true, _isPressed, _isHovered;
    private Sprite? _normalSprite, _pressedSprite, _currentSprite;
    private Vector2? _originalScale;

    /// <summary>Click handler set by the template. <see cref="ClearClickHandlers"/> doesn't remove it.</summary>
    public Action? Click { get; set; }

    /// <summary>If false, the button is disabled. Other components on its object still receive pointer events.</summary>
    public bool Interactable { get => _isInteractable; set { _isInteractable = value; Refresh(); } }

    public ButtonState State { get; private set; }

    /// <summary>Shown while the button is disabled. By default, the normal sprite is desaturated.</summary>
    public Sprite? DisabledSprite { get; set; }

    /// <summary>Fraction by which the button bounces beyond its normal size when released. 0 turns off all scaling.</summary>
    public float BounceAmount { get; set; } = 0.06f;

    /// <summary>Whether the button can be clicked: neither the button nor a <see cref="UiGroup"/> around it is disabled.</summary>
    public bool IsClickable => _isInteractable && IsRunning && UiGroup.IsInteractable(Object);

    public void AddClickHandler(Action handler) => _clickHandlers += handler;

    /// <summary>Removes all handlers added with <see cref="AddClickHandler"/>.</summary>
    public void ClearClickHandlers() => _clickHandlers = null;

    /// <summary>Calls the click handlers, unless the button is disabled.</summary>
    public void Press()
    {
        if (!IsClickable)
            return;
        OnClicked();
        var listeners = _clickHandlers;
        Click?.Invoke();
        listeners?.Invoke();
    }

    /// <summary>Called for each click, before the handlers.</summary>
    protected virtual void OnClicked() { }

    protected internal void Refresh(bool instant = false)
    {
        if (!IsRunning)
            return;
        var state = !IsClickable ? ButtonState.Disabled
            : _isPressed ? ButtonState.Pressed
            : _isHovered ? ButtonState.Highlighted
            : ButtonState.Normal;
        State = state;
        ShowState(state, instant);
    }

    /// <summary>Displays a state of the button. Override this to change the button's appearance.</summary>
    protected virtual void ShowState(ButtonState state, bool instant)
    {
        var isPressed = state == ButtonState.Pressed;
        if (Object.Get<Image>() is { } image)
        {
            UpdateSprites(image);
            var sprite = isPressed && _pressedSprite is not null ? _pressedSprite : state == ButtonState.Disabled ? DisabledSprite ?? _normalSprite : _normalSprite;
            if (image.Sprite != sprite)
                image.Sprite = sprite;
            _currentSprite = sprite;
            image.Desaturation = state == ButtonState.Disabled && DisabledSprite is null ? 0.9f : 0;
            image.Flash = state == ButtonState.Highlighted ? 0.08f : 0;
            if (_pressedSprite is not null)
                Object.GetOrAdd<UiRect>().ContentOffset = new Vector2(0, (isPressed ? FaceOffset - PressDepth : FaceOffset) * image.CornerScale);
        }
        if (BounceAmount <= 0)
            return;
        if (isPressed)
        {
            _originalScale ??= Object.LocalScale;
            Object.LocalScale = _originalScale.Value * (_pressedSprite is null ? PressedScale : 1);
        }
        else if (instant)
            RestoreScale();
        else if (_originalScale is not null)
            StartCoroutine(AnimateRelease());
    }

    /// <summary>Finds the matching "_pressed" sprite if game code has changed the button's sprite.</summary>
    private void UpdateSprites(Image image)
    {
        if (image.Sprite == _currentSprite && _normalSprite is not null)
            return;
        _normalSprite = image.Sprite;
        var pressedName = _normalSprite?.Name + "_pressed";
        _pressedSprite = _normalSprite is not null && Assets.HasSprite(pressedName) ? Assets.FindSprite(pressedName) : null;
    }

    private IEnumerator AnimateRelease()
    {
        var from = Object.LocalScale;
        for (var time = Time.RealDelta; time < BounceDuration && _originalScale is { } originalScale && !_isPressed; time += Time.RealDelta)
        {
            var progress = time / BounceDuration;
            Object.LocalScale = Vector2.Lerp(from, originalScale, progress) + originalScale * (BounceAmount * MathF.Sin(progress * MathF.PI));
            yield return null;
        }
        if (!_isPressed)
            RestoreScale();
    }

    private void RestoreScale()
    {
        if (_originalScale is { } originalScale)
            Object.LocalScale = originalScale;
        _originalScale = null;
    }

    internal override void OnEnableInternal() => Refresh(instant: true);

    internal override void OnDisableInternal()
    {
        _isPressed = _isHovered = false;
        RestoreScale();
    }

    public virtual void OnPointerDown(PointerEvent pointer)
    {
        _isPressed = true;
        Refresh();
    }

    public virtual void OnPointerUp(PointerEvent pointer)
    {
        _isPressed = false;
        Refresh();
    }

    public virtual void OnPointerClick(PointerEvent pointer) => Press();

    public virtual void OnHoverChanged(bool isOver)
    {
        _isHovered = isOver;
        Refresh();
    }
}
