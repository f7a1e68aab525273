namespace HVT;

/// <summary>Gives the object back when its time is up. Each use begins anew.</summary>
public sealed class DestroyByTime : Component
{
    private float _timer;

    /// <summary>Scaled seconds.</summary>
    public float time = 2;

    protected override void OnEnable() => _timer = 0;

    protected override void OnUpdate()
    {
        _timer += Time.Delta;
        if (_timer > time)
            ResourceManager.Destroy(Object);
    }
}
