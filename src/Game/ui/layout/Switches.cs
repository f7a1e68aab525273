namespace HVT;

/// <summary>Two looks of one switch; the screen wires the button.</summary>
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

/// <summary>A toggle that moves when it changes. Nobody uses it yet.</summary>
[Needs(typeof(Toggle))]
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

    private void Play(bool on) => (on ? On : Off).Play();
}

/// <summary>Shows the round end of a bar only when there is room for it. Nobody uses it yet.</summary>
[Needs(typeof(Slider))]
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

/// <summary>Lets a template answer to being switched on and off.</summary>
public sealed class MonobehaviourTrigger : Component
{
    public Action? onEnable;
    public Action? onDisable;

    /// <summary>Switched on while this object is on, and off with it.</summary>
    public List<SceneObject> shows = [];

    /// <summary>Switched off while this object is on.</summary>
    public List<SceneObject> hides = [];

    protected override void OnEnable()
    {
        Switch(true);
        onEnable?.Invoke();
    }

    protected override void OnDisable()
    {
        Switch(false);
        onDisable?.Invoke();
    }

    private void Switch(bool on)
    {
        foreach (var it in shows)
            it.SetActive(on);
        foreach (var it in hides)
            it.SetActive(!on);
    }
}
