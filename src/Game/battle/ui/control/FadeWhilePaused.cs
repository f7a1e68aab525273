using System.Collections;

namespace HVT;

/// <summary>Fades out a part of the HUD while the battle is paused, to keep the screen clear for the open window.</summary>
[RequireComponent(typeof(UiGroup))]
public sealed class FadeWhilePaused : Component
{
    private const float FadeTime = 0.12f;

    private UiGroup _group = null!;

    /// <summary>Whether the object stays visible during a skill selection. Other windows still hide it.</summary>
    public bool StaysDuringSkillSelection { get; set; }

    public bool IsVisible => (StaysDuringSkillSelection && UiManager.TopView is null or TimedUiView) || IngameManager.GetInstanceOrNull() is not { IsPaused: true };

    /// <summary>Waits until a text has been visible for a number of real seconds. Time behind a window doesn't count.</summary>
    public static IEnumerator WaitForVisibleTime(Component text, float seconds)
    {
        var fade = text.Object.GetInParents<FadeWhilePaused>();
        for (var left = seconds; left > 0; left -= fade is { IsVisible: false } ? 0 : Time.RealDelta)
            yield return null;
    }

    protected override void OnCreate() => _group = Object.Get<UiGroup>()!;

    protected override void OnUpdate()
    {
        var step = Time.RealDelta / FadeTime;
        _group.Alpha = Math.Clamp(_group.Alpha + (IsVisible ? step : -step), 0, 1);
        _group.BlocksTouch = IsVisible;
    }
}
