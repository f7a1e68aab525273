namespace HVT;

/// <summary>The edges of a fight step back while the world stands still: whatever opened has the screen for itself.</summary>
[Needs(typeof(UiGroup))]
public sealed class FadeWhilePaused : Component
{
    private const float Seconds = 0.12f;

    private UiGroup _group = null!;

    /// <summary>Has something to say to the window that stopped the world.</summary>
    public bool Stays { get; set; }

    public bool Shown => Stays || IngameManager.GetInstanceOrNull() is not { IsPaused: true };

    protected override void OnCreate() => _group = Object.Get<UiGroup>()!;

    protected override void OnUpdate()
    {
        var step = Time.RealDelta / Seconds;
        _group.Alpha = Math.Clamp(_group.Alpha + (Shown ? step : -step), 0, 1);
        _group.BlocksTouch = Shown;
    }
}
