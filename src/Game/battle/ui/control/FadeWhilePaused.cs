using System.Collections;

namespace HVT;

/// <summary>The edges of a fight step back while the world stands still: whatever opened has the screen for itself.</summary>
[Needs(typeof(UiGroup))]
public sealed class FadeWhilePaused : Component
{
    private const float Seconds = 0.12f;

    private UiGroup _group = null!;

    /// <summary>Has something to say to the cards that stopped the world; any other window has the screen for itself.</summary>
    public bool Stays { get; set; }

    public bool Shown => (Stays && UiManager.TopView is null or TimedUiView) || IngameManager.GetInstanceOrNull() is not { IsPaused: true };

    /// <summary>So many real seconds on the screen: what a window hides is read afterwards.</summary>
    public static IEnumerator TimeToRead(Component text, float seconds)
    {
        var edges = text.Object.GetInParents<FadeWhilePaused>();
        for (var left = seconds; left > 0; left -= edges is { Shown: false } ? 0 : Time.RealDelta)
            yield return null;
    }

    protected override void OnCreate() => _group = Object.Get<UiGroup>()!;

    protected override void OnUpdate()
    {
        var step = Time.RealDelta / Seconds;
        _group.Alpha = Math.Clamp(_group.Alpha + (Shown ? step : -step), 0, 1);
        _group.BlocksTouch = Shown;
    }
}
