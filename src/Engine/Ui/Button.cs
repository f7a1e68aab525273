using System.Numerics;

namespace Emberwatch.Engine;

public enum ButtonState { Normal, Highlighted, Pressed, Selected, Disabled }

/// <summary>
/// Calls its handlers when it is tapped. A sprite that has a twin named "…_pressed" is swapped for it while a finger
/// is down, and everything on the button goes down with the face; other buttons give way a little.
/// </summary>
public class Button : Component, IPointerDown, IPointerUp, IPointerClick, IPointerHover
{
    private const float SpringTime = 0.15f;

    private Action? _listeners;
    private bool _interactable = true, _pressed, _over, _selected;
    private ButtonState _state;
    private Image? _image;
    private Sprite? _face, _twin;
    private float _spring = -1;
    private Vector2 _scale;

    /// <summary>What the template wires. It stays when game code changes its own handlers.</summary>
    public Action? Click { get; set; }

    /// <summary>Off, taps do nothing; down and up still reach other components on the object.</summary>
    public bool Interactable { get => _interactable; set { _interactable = value; Refresh(); } }

    /// <summary>Keeps the look of a chosen one, for tabs and lists.</summary>
    public bool Selected { get => _selected; set { _selected = value; Refresh(); } }

    public ButtonState State => _state;

    /// <summary>Shown while the button can't be used. Without one its colours fade.</summary>
    public Sprite? DisabledSprite { get; set; }

    /// <summary>How far the middle of the face lies above the middle of the sprite, in its units. Only for sprites with a pressed twin.</summary>
    public float FaceUp { get; set; } = 6;

    /// <summary>How far the face goes down when pressed.</summary>
    public float PressDepth { get; set; } = 9;

    /// <summary>How far the button swells when it is let go; 0 keeps its size.</summary>
    public float Spring { get; set; } = 0.06f;

    public void AddClick(Action handler) => _listeners += handler;

    public void RemoveClick(Action handler) => _listeners -= handler;

    /// <summary>Drops the handlers that were added while the game ran, not the template's.</summary>
    public void ClearClicks() => _listeners = null;

    /// <summary>As if a finger had tapped.</summary>
    public void Press()
    {
        if (!IsUsable)
            return;
        var listeners = _listeners;
        Click?.Invoke();
        listeners?.Invoke();
        Clicked();
    }

    public bool IsUsable => _interactable && Running && UiGroup.LetsUse(this);

    /// <summary>For widgets that are buttons and more.</summary>
    protected virtual void Clicked() { }

    /// <summary>Shows a state. Replace it to give the button another way to answer.</summary>
    protected virtual void ShowState(ButtonState state, bool instant)
    {
        var shown = _state;
        _state = state;
        FindFace();
        var scale = _image?.Corner ?? 1;
        var down = state == ButtonState.Pressed;
        if (_image is not null)
        {
            _image.Sprite = state == ButtonState.Disabled && DisabledSprite is not null ? DisabledSprite : down && _twin is not null ? _twin : _face;
            _image.Grey = state == ButtonState.Disabled && DisabledSprite is null ? 1 : 0;
        }
        if (_twin is not null)
            Object.GetOrAdd<UiRect>().ContentShift = new Vector2(0, (down ? FaceUp - PressDepth : FaceUp) * scale);
        if (shown == ButtonState.Pressed && !down && !instant && Spring > 0 && _spring < 0)
            (_spring, _scale) = (0, Object.LocalScale);
    }
}
