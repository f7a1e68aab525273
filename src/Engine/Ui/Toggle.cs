namespace Emberwatch.Engine;

public class Toggle : Button
{
    private bool _isOn;

    public bool IsOn { get => _isOn; set => Set(value, tell: true); }

    public event Action<bool>? Changed;

    public Sprite? OnSprite { get; set; }

    public Sprite? OffSprite { get; set; }

    /// <summary>Active while the toggle is on.</summary>
    public SceneObject? OnMark { get; set; }

    /// <summary>Active while the toggle is off.</summary>
    public SceneObject? OffMark { get; set; }

    /// <summary>Changes the state without raising <see cref="Changed"/>.</summary>
    public void SetSilently(bool on) => Set(on, tell: false);

    protected override void Clicked() => IsOn = !IsOn;

    internal override void Joined()
    {
        Show();
        base.Joined();
    }

    private void Set(bool on, bool tell)
    {
        if (_isOn == on)
            return;
        _isOn = on;
        Show();
        if (tell)
            Changed?.Invoke(on);
    }

    private void Show()
    {
        if (Object is null)
            return;
        if ((_isOn ? OnSprite : OffSprite) is { } sprite && Object.Get<Image>() is { } image)
            image.Sprite = sprite;
        OnMark?.SetActive(_isOn);
        OffMark?.SetActive(!_isOn);
    }
}
