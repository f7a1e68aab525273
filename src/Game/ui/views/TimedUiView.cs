namespace HVT;

/// <summary>A view that closes by itself after some seconds.</summary>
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
