namespace HVT;

/// <summary>Closes itself after a while.</summary>
public abstract class TimedUiView : UiView
{
    public bool ignoreTimescale = true;
    public float time = 5;

    private float _timer;

    public override void OnShow() => _timer = 0;

    protected override void OnUpdate()
    {
        _timer += ignoreTimescale ? Time.RealDelta : Time.Delta;
        if (_timer > time)
            UiManager.Pop(this, true);
    }
}
