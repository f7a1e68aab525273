namespace HVT;

/// <summary>Returns the object to its pool after a while. The time restarts when the object is reused.</summary>
public sealed class DestroyByTime : Component
{
    private float _timer;

    /// <summary>Scaled seconds until the object returns to its pool.</summary>
    public float time = 2;

    protected override void OnEnable() => _timer = 0;

    protected override void OnUpdate()
    {
        _timer += Time.Delta;
        if (_timer > time)
            ResourceManager.Destroy(Object);
    }
}
