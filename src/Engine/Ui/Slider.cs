using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Shows a value as the length of a bar. The value is clamped to <see cref="Min"/> and <see cref="Max"/> only for display, so
/// that the three can be set in any order.
/// </summary>
[RequireComponent(typeof(UiRect))]
public class Slider : Component, IPointerDown, IDrag
{
    private float _value, _min, _max = 1;
    private Image? _bar;
    private SceneObject? _knob;

    public float Value
    {
        get => _value;
        set
        {
            if (_value == value)
                return;
            _value = value;
            Show();
            Changed?.Invoke(value);
        }
    }

    public float Min { get => _min; set { _min = value; Show(); } }

    public float Max { get => _max; set { _max = value; Show(); } }

    /// <summary>Step size while dragging. 0: continuous.</summary>
    public float Step { get; set; }

    /// <summary>Whether the player can drag the slider. Off by default: most sliders are progress bars.</summary>
    public bool Interactable { get; set; }

    /// <summary>The image whose <see cref="Image.FillAmount"/> shows the value.</summary>
    public Image? Bar { get => _bar; set { _bar = value; Show(); } }

    /// <summary>Handle that moves along the slider with the value.</summary>
    public SceneObject? Knob { get => _knob; set { _knob = value; Show(); } }

    public event Action<float>? Changed;

    /// <summary>Displayed value as a fraction from 0 to 1.</summary>
    public float NormalizedValue => _max > _min ? Math.Clamp((_value - _min) / (_max - _min), 0, 1) : _value >= _max ? 1 : 0;

    bool IPointerTarget.CanReceivePointer => Interactable;

    public void OnPointerDown(PointerEvent pointer) => DragTo(pointer.Position);

    public void OnDrag(PointerEvent pointer) => DragTo(pointer.Position);

    bool IDrag.AcceptsDrag(Vector2 movement) => Interactable && MathF.Abs(movement.X) >= MathF.Abs(movement.Y);

    internal override void OnEnableInternal() => Show();

    private void DragTo(Vector2 pointerPosition)
    {
        if (!Interactable || !UiGroup.IsInteractable(Object))
            return;
        var rect = Object.GetOrAdd<UiRect>();
        var fraction = Math.Clamp((Object.ToLocal(pointerPosition).X - rect.Local.X) / MathF.Max(1, rect.Width), 0, 1);
        var value = _min + (_max - _min) * fraction;
        Value = Step > 0 ? Math.Clamp(_min + MathF.Round((value - _min) / Step) * Step, _min, _max) : value;
    }

    private void Show()
    {
        if (_bar is not null)
            _bar.FillAmount = NormalizedValue;
        if (_knob?.Get<UiRect>() is not { } knob)
            return;
        knob.SetAnchors(new Vector2(NormalizedValue, 0.5f), new Vector2(NormalizedValue, 0.5f));
    }
}
