namespace Emberwatch.Engine;

public class Toggle : Button
{
    private bool _isOn;

    public bool IsOn { get => _isOn; set => Set(value, notify: true); }

    public event Action<bool>? Changed;

    public Sprite? OnSprite { get; set; }

    public Sprite? OffSprite { get; set; }

    /// <summary>Active while the toggle is on.</summary>
    public SceneObject? CheckMark { get; set; }

    /// <summary>Changes the state without raising <see cref="Changed"/>.</summary>
    public void SetSilently(bool on) => Set(on, notify: false);

    protected override void OnClicked() => IsOn = !IsOn;

    internal override void OnEnableInternal()
    {
        Show();
        base.OnEnableInternal();
    }

    private void Set(bool on, bool notify)
    {
        if (_isOn == on)
            return;
        _isOn = on;
        Show();
        if (notify)
            Changed?.Invoke(on);
    }

    private void Show()
    {
        if (Object is null)
            return;
        if ((_isOn ? OnSprite : OffSprite) is { } sprite && Object.Get<Image>() is { } image)
            image.Sprite = sprite;
        CheckMark?.SetActive(_isOn);
    }
}
