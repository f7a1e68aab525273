using System.Numerics;

namespace Emberwatch.Engine;

/// <summary>
/// Shows a value as the length of a bar. Values outside the range are kept, and only shown as empty or full, so that the
/// value and its limits can be set in any order.
/// </summary>
[Needs(typeof(UiRect))]
public class Slider : Component, IPointerDown, IDrag
{
    private float _value, _min, _max = 1;
    private Image? _bar;
    private SceneObject? _knob;

    public float Value { get => _value; set => Set(value, tell: true); }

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
    public float Share => _max > _min ? Math.Clamp((_value - _min) / (_max - _min), 0, 1) : _value >= _max ? 1 : 0;

    public void SetSilently(float value) => Set(value, tell: false);

    bool IPointerTarget.WantsTouch => Interactable;

    public void OnPointerDown(PointerEvent touch) => Follow(touch.Position);

    public void OnDrag(PointerEvent touch) => Follow(touch.Position);

    bool IDrag.TakesDrag(Vector2 way) => Interactable && MathF.Abs(way.X) >= MathF.Abs(way.Y);

    internal override void Joined() => Show();

    private void Follow(Vector2 finger)
    {
        if (!Interactable || !UiGroup.LetsUse(Object))
            return;
        var rect = Object.GetOrAdd<UiRect>();
        var share = Math.Clamp((Object.FromWorld(finger).X - rect.Local.X) / MathF.Max(1, rect.Width), 0, 1);
        var value = _min + (_max - _min) * share;
        Value = Step > 0 ? Math.Clamp(_min + MathF.Round((value - _min) / Step) * Step, _min, _max) : value;
    }

    private void Set(float value, bool tell)
    {
        if (_value == value)
            return;
        _value = value;
        Show();
        if (tell)
            Changed?.Invoke(value);
    }

    private void Show()
    {
        if (_bar is not null)
            _bar.FillAmount = Share;
        if (_knob?.Get<UiRect>() is not { } knob)
            return;
        knob.SetAnchors(new Vector2(Share, 0.5f), new Vector2(Share, 0.5f));
    }
}
