using System.Collections;

namespace HVT;

/// <summary>Fades out a part of the HUD while the battle is paused, to keep the screen clear for the open window.</summary>
[Needs(typeof(UiGroup))]
public sealed class FadeWhilePaused : Component
{
    private const float Seconds = 0.12f;

    private UiGroup _group = null!;

    /// <summary>Keeps the object visible during a skill selection, but not behind other windows.</summary>
    public bool Stays { get; set; }

    public bool Shown => (Stays && UiManager.TopView is null or TimedUiView) || IngameManager.GetInstanceOrNull() is not { IsPaused: true };

    /// <summary>Waits until a text has been visible for a number of real seconds. Time behind a window doesn't count.</summary>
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
