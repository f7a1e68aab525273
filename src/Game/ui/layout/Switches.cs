namespace HVT;

/// <summary>
/// An on/off switch with a separate object for each state. Clicks don't switch it: the screen has to call
/// <see cref="SetState"/>.
/// </summary>
public sealed class HorizontalToggle : Component
{
    public SceneObject objOn = null!;
    public SceneObject objOff = null!;
    public Button btn = null!;

    public bool IsOn { get; set; }

    public void SetState(bool isOn)
    {
        IsOn = isOn;
        objOn.SetActive(isOn);
        objOff.SetActive(!isOn);
    }
}

/// <summary>Plays an animation when a toggle changes. Currently unused.</summary>
[RequireComponent(typeof(Toggle))]
public sealed class Toggle_Ani : Component
{
    public Sequence On = null!;
    public Sequence Off = null!;

    private Toggle _toggle = null!;

    public Toggle Toggle => _toggle;

    protected override void OnCreate()
    {
        _toggle = Object.Get<Toggle>()!;
        _toggle.Changed += Play;
    }

    public void SetState(bool active)
    {
        if (_toggle.IsOn == active)
            return;
        _toggle.SetSilently(active);
        Play(active);
    }

    private void Play(bool isOn) => (isOn ? On : Off).Play();
}

/// <summary>Hides the round end of a progress bar while the bar is too short for it. Currently unused.</summary>
[RequireComponent(typeof(Slider))]
public sealed class SliderDotControl : Component
{
    private const float _threshold = 0.06f;

    public SceneObject objDot = null!;

    private Slider _slider = null!;

    protected override void OnCreate()
    {
        _slider = Object.Get<Slider>()!;
        _slider.Changed += value => objDot.SetActive(value >= _threshold);
    }
}

/// <summary>Lets templates react when an object is enabled or disabled.</summary>
public sealed class MonobehaviourTrigger : Component
{
    public Action? onEnable;
    public Action? onDisable;

    protected override void OnEnable() => onEnable?.Invoke();

    protected override void OnDisable() => onDisable?.Invoke();
}
