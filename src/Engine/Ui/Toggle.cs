namespace Emberwatch.Engine;

public class Toggle : Button
{
    private bool _isOn;

    public bool IsOn { get => _isOn; set => Set(value, notify: true); }

    public event Action<bool>? Changed;

    public Sprite? OnSprite { get; set; }

    public Sprite? OffSprite { get; set; }

    /// <summary>An object that is active while the toggle is on. Currently unused.</summary>
    public SceneObject? CheckMark { get; set; }

    /// <summary>Changes the state without raising <see cref="Changed"/>.</summary>
    public void SetSilently(bool isOn) => Set(isOn, notify: false);

    protected override void OnClicked() => IsOn = !IsOn;

    internal override void OnEnableInternal()
    {
        Show();
        base.OnEnableInternal();
    }

    private void Set(bool isOn, bool notify)
    {
        if (_isOn == isOn)
            return;
        _isOn = isOn;
        Show();
        if (notify)
            Changed?.Invoke(isOn);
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
